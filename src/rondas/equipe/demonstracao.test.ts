/*
 * Checks that the generated demonstration looks like a believable working day at several dates and
 * hours. Each case fixes the clock, generates the documents, rebuilds the collections the screens
 * would read and passes them to listaDeAtencao, expecting few alerts. It then stores the rondas
 * and their open executions in the test server and runs the closing routine as the clock advances,
 * to see the open ones end within two hours.
 */
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterEach, expect, test, vi } from 'vitest'
import type { ModeloChecklist } from '@/campo/checklists/checklistMotor'
import { indicadoresDasOrdens, type OrdemServico } from '@/campo/ordens/ordemDeServico'
import { lerExecucaoVisita, lerRotaDeVisita } from '@/campo/visitar/leitura'
import { rotasDoDia, semPostosFechados } from '@/campo/visitar/rotasDoDia'
import type { PosicaoAoVivo } from '@/comunicacao/posicao/posicaoAoVivo'
import { instanteDoDia } from '@/data/calendario/fuso'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { distanciaEmMetros } from '@/data/mapa/posicao'
import type { Posto } from '@/escalas/tipos'
import { lerVistoria } from '@/frota/regras/vistoria'
import { gerarDemonstracao } from '@/plataforma/servidor/demonstracao/gerar'
import type { EquipeDaRonda, ExecucaoRonda } from '../tipos'
import { listaDeAtencao, type OQueSeVigia } from './atencao'
import { bateriasDaEquipe } from './situacaoDaPosicao'

const { banco, rotinas } = await abrirServidorDosTestes()
afterEach(() => void vi.useRealTimers())

const UMA_HORA = 3_600_000

test.each([
  ['2026-12-29', 15],
  ['2026-12-30', 22],
  ['2027-01-04', 7],
])('em %s às %s horas, pouco espera pela central, e só se faz a ronda que acabou de começar', async (hoje, hora) => {
  const agora = instanteDoDia(hoje, hora * 60)
  // Only Date is replaced. Real timers keep running, so asynchronous work that relies on them does
  // not hang.
  vi.useFakeTimers({ now: agora, toFake: ['Date'] })
  const documentos = [...(await gerarDemonstracao(hoje)).values()].flat()
  // Documents sharing a collection and id are merged field by field, the later one winning, so a
  // part may complete a document that another part began. The cast is unchecked.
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
      equipes: mapaPorId(ler<EquipeDaRonda>('rondas_equipe')),
      rotas: semPostosFechados(rotasDoDia(rotas, execucoes, hoje), ler<Posto>('postos'), hoje),
    },
    agora,
  )
  const pendentes = vistorias.filter(({ status }) => status === 'Pendente')
  const { atrasadas } = indicadoresDasOrdens(ler<OrdemServico>('ordens_servico'), agora)
  expect(pendentes.length).toBeLessThanOrEqual(5)
  expect(atrasadas).toBe(1)
  expect(atencao.length).toBeLessThanOrEqual(10)
  expect(atencao.filter(({ especie }) => especie === 'checklist')).toEqual([])

  const supervisao = ler<PosicaoAoVivo>('equipe_localizacoes').filter(({ role }) => role === 'Operacional')
  // Everyone is at distance zero from themselves and so counts once; a maximum of 2 means at most
  // one colleague within 500 m.
  const juntos = supervisao.map(um => supervisao.filter(outro => distanciaEmMetros(um, outro) < 500).length)
  // Guards the next line: with nobody in the list, Math.max would give -Infinity and the check
  // would pass without proving anything.
  expect(supervisao.length).toBeGreaterThan(4)
  expect(Math.max(...juntos)).toBeLessThanOrEqual(2)

  const rondas = ler<{ id: string }>('rondas')
  const abertas = ler<ExecucaoRonda>('rondas_execucoes').filter(({ status }) => status === 'em_andamento')
  expect(abertas.length).toBeGreaterThan(0)
  const raiz = 'orgs/alfa'
  // The id goes into the path and is left out of the stored fields.
  for (const { id, ...ronda } of rondas) await banco.gravar(`${raiz}/rondas/${id}`, ronda)
  for (const { id, ...execucao } of abertas) await banco.gravar(`${raiz}/rondas_execucoes/${id}`, execucao)
  // Sets the clock before running the routine, then counts what is still open. Closures persist in
  // the bank, so the calls must go forward in time.
  const emCurso = async (depois: number) => {
    vi.setSystemTime(agora + depois)
    await rotinas.rodar('encerrarRondas', 'alfa')
    return banco.contar(`${raiz}/rondas_execucoes`, { filtros: [['status', '==', 'em_andamento']] })
  }
  // Quem abre a demonstração ainda a vê; duas horas depois, já ninguém a faz.
  expect(await emCurso(0)).toBe(abertas.length)
  expect(await emCurso(UMA_HORA)).toBeGreaterThan(0)
  expect(await emCurso(2 * UMA_HORA)).toBe(0)
})
