/*
 * Checks how help articles become searchable topics, how they are grouped by module and screen,
 * and how the list of things to ask a client is put together. Two small articles serve most of the
 * cases: one about holidays, and one about bills that mentions holidays only in passing.
 */
import { describe, expect, test } from 'vitest'
import type { Artigo } from '@/data/salas/artigo'
import { agruparPorTela, moduloDasTelas, modulosDaAjuda } from './modulosDaAjuda'
import { itensDoQuePedir } from './oQuePedir'
import type { EtapaDoRoteiro } from './tipos'
import { buscarTopicos, topicosDaAjuda } from './topicosDaAjuda'

const artigo = (id: string, mudanca: Partial<Artigo> = {}): Artigo => ({
  id,
  titulo: id,
  resumo: '',
  telas: [],
  tarefas: [],
  ...mudanca,
})
/**
 * The first screen, 'sumiu', is not among the known ones, so the place shown has to come from the
 * second.
 */
const ferias = artigo('ferias', {
  titulo: 'Férias: programar e pagar',
  resumo: 'Quem sai e quando.',
  palavras: ['descanso'],
  telas: ['sumiu', 'ferias'],
  tarefas: [
    { titulo: 'Dar férias', passos: ['Aperte "Lançar".', 'Escolha o dia.'], dica: 'Veja "Perto do limite".' },
    { titulo: 'Cancelar férias', passos: ['Aperte "Cancelar".'] },
  ],
  perguntas: [{ pergunta: 'Posso vender dias?', resposta: 'Até um terço.' }],
})
/**
 * The step mentions 'férias' on purpose: it competes in the search and must lose to the task
 * itself.
 */
const contas = artigo('contas', {
  titulo: 'Contas a pagar',
  telas: ['despesas'],
  tarefas: [{ titulo: 'Pagar uma conta', passos: ['Depois das férias de quem paga, confira.'] }],
})

describe('os tópicos', () => {
  const telas = [{ chave: 'ferias', rotulo: 'Férias', modulo: 'RH' }]
  const topicos = topicosDaAjuda([ferias, contas], [], telas, moduloDasTelas)
  // Keeps just the id and whether all the words were found, so order and completeness are compared
  // together.
  const achar = (consulta: string) =>
    buscarTopicos(consulta, topicos).map(({ topico, completo }) => [topico.id, completo])

  test('cada parte do artigo diz onde está', () => {
    expect(topicos.find(({ id }) => id === 'tarefa:ferias:0')).toMatchObject({
      onde: 'RH › Férias',
      trecho: 'Aperte "Lançar". Escolha o dia.',
      posicao: 0,
    })
    // Screens become topics as well, and come after the articles.
    expect(topicos.at(-1)).toMatchObject({ onde: 'RH › Abrir a tela', trecho: 'A tela "Férias", no menu RH.' })
  })

  test('a tarefa pedida vem primeiro, mesmo com uma letra trocada', () => {
    expect(achar('cancelar ferias')[0]).toEqual(['tarefa:ferias:1', true])
    expect(achar('canselar ferias')[0]).toEqual(['tarefa:ferias:1', true])
  })

  test('só quando nenhum tem tudo aparecem os que têm metade', () => {
    // Two of the three words exist in the holidays question, so it appears as incomplete;
    // 'parafuso' alone finds nothing.
    expect(achar('vender dias parafuso').every(([, completo]) => !completo)).toBe(true)
    expect(achar('vender dias parafuso')[0]).toEqual(['pergunta:ferias:0', false])
    expect(achar('parafuso')).toEqual([])
  })
})

test('os módulos seguem o menu, com o mais cheio primeiro; o da plataforma é só da equipe dela', () => {
  const ids = (isSuperAdmin: boolean) =>
    modulosDaAjuda(
      'Admin',
      null,
      isSuperAdmin,
      [ferias, contas, artigo('extrato', { telas: ['conciliacao'] })],
      [],
    ).map(({ id }) => id)
  // 'financeiro' leads with two articles against one in 'rh'.
  expect(ids(false).slice(0, 3)).toEqual(['financeiro', 'rh', 'inicio'])
  expect(ids(false)).not.toContain('saas')
  expect(ids(true)).toContain('saas')
  // The input is in the opposite order, so the result cannot come from it.
  expect(agruparPorTela([contas, ferias]).map(({ rotulo }) => rotulo)).toEqual(['Férias', 'Contas a Pagar'])
})

test('cada coisa se pede ao cliente uma vez, quando serve primeiro', () => {
  const etapa = (quando: string | undefined, ...pedir: string[]) => ({ quando, pedir }) as unknown as EtapaDoRoteiro
  // 'CNPJ' stays only where it is first needed, and 'Depois', left with nothing to ask,
  // disappears.
  expect(
    itensDoQuePedir([
      { titulo: 'Antes', etapas: [etapa('No começo', 'CNPJ'), etapa(undefined, 'Logo')] },
      { titulo: 'Depois', etapas: [etapa('No fim', 'CNPJ')] },
    ]),
  ).toEqual([{ titulo: 'Antes', itens: ['CNPJ — no começo', 'Logo'] }])
})
