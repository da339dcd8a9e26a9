/*
 * Checks how help articles become search actions, with one screen in the index and two articles.
 * The cases cover the address chosen for a task and the articles that give no tasks at all.
 */
import { describe, expect, test } from 'vitest'
import type { Artigo } from '@/data/salas/artigo'
import { acoesDosArtigos } from './acoesDosArtigos'
import { indiceDeTelas } from './telasDaBusca'

/**
 * The first screen, "sumiu", is not in the index, so the tasks must come out under "ferias", the
 * next one that is.
 */
const ferias: Artigo = {
  id: 'ferias',
  titulo: 'Férias: programar e pagar',
  resumo: 'Quem sai e quando.',
  telas: ['sumiu', 'ferias'],
  tarefas: [
    { titulo: 'Dar férias', passos: ['Aperte "Lançar".', 'Escolha o dia.'], dica: 'Veja "Perto do limite".' },
    { titulo: 'Cancelar férias', passos: ['Aperte "Cancelar".'] },
  ],
}
/**
 * Its only screen is missing from the index, so its task must never show up in the results.
 */
const contas: Artigo = {
  ...ferias,
  id: 'contas',
  telas: ['despesas'],
  tarefas: [{ titulo: 'Pagar uma conta', passos: ['Confira.'] }],
}

describe('as tarefas na busca do sistema', () => {
  const telas = new Map(
    indiceDeTelas([{ title: 'RH', items: [{ key: 'ferias', rotulo: 'Férias' }] }]).map(tela => [tela.chave, tela]),
  )
  const acoes = (painel: boolean, central: boolean) => acoesDosArtigos([ferias, contas], telas, { painel, central })

  test.each([
    [true, true, '/app/ferias?ajudaArtigo=ferias&ajudaFoco=tarefa-1'],
    [false, true, '/app/central-ajuda?artigo=ferias&foco=tarefa-1'],
    [false, false, '/app/ferias'],
  ])('com painel %s e central %s, abre %s', (painel, central, caminho) => {
    // Position 1 is the second task, and the address counts from zero too, hence "tarefa-1".
    expect(acoes(painel, central)[1]!.caminho).toBe(caminho)
  })

  test('a tela que a pessoa não abre não dá tarefas', () => {
    expect(acoes(true, true).map(({ rotulo }) => rotulo)).toEqual(['Dar férias', 'Cancelar férias'])
    expect(acoes(true, true)[0]).toMatchObject({ apoio: 'RH › Férias', rotulos: 'Lançar Perto do limite' })
  })
})
