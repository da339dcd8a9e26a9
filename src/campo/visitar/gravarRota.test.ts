/*
 * Checks, against the test environment's database, what is stored of a route under way: a position
 * enters a full trail without disturbing the other fields, and a route that starts keeps the
 * minimum stay it had then. Both tests first tie the Admin account to employee f1, who is the
 * route's supervisor.
 */
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, it } from 'vitest'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { comecarRota } from './comecarRota'
import { gravarPosicao } from './gravarRota'
import { lerRotaDeVisita } from './leitura'
import type { ExecucaoVisita, PontoDaTrilha } from './visitaEstado'

const { servidor } = await entrarNoAmbienteDeTeste()
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
/**
 * Each n gives a different place and instant, 75 seconds apart, so the test can tell which point
 * left the trail.
 */
const ponto = (n: number): PontoDaTrilha => ({
  lat: -22.9 + n / 1e4,
  lng: -43.2,
  em: new Date(n * 75_000).toISOString(),
})

it('o ponto 501 tira o primeiro, e o resto da rota fica como estava', async () => {
  const { banco, uids } = servidor
  await banco.mesclar(`${RAIZ}/usuarios/${uids.Admin}`, { funcionarioId: 'f1' })
  const trilha = Array.from({ length: 500 }, (_, n) => ponto(n))
  const execucao = { supervisorId: 'f1', status: 'em_andamento', data: '2026-11-30', visitas: [], trilha }
  await banco.gravar(`${RAIZ}/visitas_execucoes/v1`, execucao)

  // The trail already holds 500, so one is over: ponto(0) leaves and ponto(500) goes in at the
  // end.
  await gravarPosicao({ id: 'v1', trilha }, ponto(500), { ultimaPosicao: ponto(500) })
  const guardada = await banco.ler<ExecucaoVisita>(`${RAIZ}/visitas_execucoes/v1`)
  expect(guardada).toMatchObject({ ultimaPosicao: ponto(500), visitas: [], status: 'em_andamento' })
  expect(guardada?.trilha).toHaveLength(500)
  expect([guardada?.trilha[0], guardada?.trilha.at(-1)]).toEqual([ponto(1), ponto(500)])
})

it('a rota que começa guarda o mínimo combinado, também na cópia que os relatórios leem', async () => {
  const { banco, uids } = servidor
  await banco.mesclar(`${RAIZ}/usuarios/${uids.Admin}`, { funcionarioId: 'f1' })
  const rota = lerRotaDeVisita({ supervisorId: 'f1', permanenciaMinMin: 15 }, 'r1')
  await banco.gravar(`${RAIZ}/rotas_visitas/r1`, { ...rota })
  const aPe = { modoDeslocamento: 'pe', carro: null, retiradaId: null, veiculoProprio: false, painel: null } as const
  const id = await comecarRota(AMBIENTE_DE_TESTE, rota, aPe)
  // The route changes to 30 after the start; the execution and its copy must still say 15.
  await banco.atualizar(`${RAIZ}/rotas_visitas/r1`, { permanenciaMinMin: 30 })
  for (const colecao of ['visitas_execucoes', 'visitas_sem_trilha'])
    expect(await banco.ler(`${RAIZ}/${colecao}/${id}`)).toMatchObject({ permanenciaMinMin: 15 })
})
