import { expect, test, vi } from 'vitest'
import type { ModeloChecklist } from '@/campo/checklists/checklistMotor'
import { indicadoresDasOrdens, type OrdemServico } from '@/campo/ordens/ordemDeServico'
import { lerExecucaoVisita, lerRotaDeVisita } from '@/campo/visitar/leitura'
import { rotasDoDia, semPostosFechados } from '@/campo/visitar/rotasDoDia'
import { instanteDoDia } from '@/data/calendario/fuso'
import type { Posto } from '@/escalas/tipos'
import { lerVistoria } from '@/frota/regras/vistoria'
import { gerarDemonstracao } from '@/plataforma/servidor/demonstracao/gerar'
import { listaDeAtencao, type OQueSeVigia } from './atencao'
import { bateriasDaEquipe } from './situacaoDaPosicao'

test('às três da tarde, pouco espera pela central', async () => {
  const hoje = '2026-12-29'
  const agora = instanteDoDia(hoje, 15 * 60)
  vi.useFakeTimers({ now: agora, toFake: ['Date'] })
  const documentos = [...(await gerarDemonstracao(hoje)).values()].flat()
  function ler<T>(procurada: string): T[] {
    const porId = new Map<string, object>()
    for (const { colecao, id, dados } of documentos)
      if (colecao === procurada) porId.set(id, { ...porId.get(id), ...dados, id })
    return [...porId.values()] as T[]
  }
  const vistorias = ler<{ id: string }>('vistorias').map(dados => lerVistoria(dados, dados.id))
  const execucoes = ler<{ id: string }>('visitas_execucoes').map(dados => lerExecucaoVisita(dados))
  const rotas = ler<{ id: string }>('rotas_visitas').map(dados => lerRotaDeVisita(dados))
  const atencao = listaDeAtencao(
    {
      rondas: ler('rondas'),
      execucoes: ler('rondas_execucoes'),
      vistorias,
      checklists: ler<ModeloChecklist>('checklists'),
      checklistsFeitos: ler<OQueSeVigia['checklistsFeitos'][number]>('checklists_execucoes'),
      posicoes: ler('equipe_localizacoes'),
      baterias: bateriasDaEquipe(ler('aparelhos')),
      rotas: semPostosFechados(rotasDoDia(rotas, execucoes, hoje), ler<Posto>('postos'), hoje),
    },
    agora,
  )
  const pendentes = vistorias.filter(({ status }) => status === 'Pendente')
  const { atrasadas } = indicadoresDasOrdens(ler<OrdemServico>('ordens_servico'), agora)
  expect(pendentes.length).toBeLessThanOrEqual(5)
  expect(atrasadas).toBe(1)
  expect(atencao.length).toBeLessThanOrEqual(10)
})
