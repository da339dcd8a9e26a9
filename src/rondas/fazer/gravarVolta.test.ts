/*
 * Runs the position and relief writes against a test server and checks what ends up stored. The
 * first two tests pass the pieces built by `comPosicao` to `mudarVolta`, one measuring the bytes
 * sent and the other mixing readings from two phones. The last starts a round that relieves
 * another, first refused and then offline, and reads both executions back.
 */
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { expect, test, vi } from 'vitest'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { MAX_LEITURAS_NA_TRILHA } from '../baseamento/pontoBase'
import type { ExecucaoRonda, Ronda } from '../tipos'
import { comecarRonda } from './comecarRonda'
import { comPosicao, mudarVolta } from './gravarVolta'

const { servidor } = await entrarNoAmbienteDeTeste('Operacional')

test('um ponto base de duas semanas, com uma posição por minuto, custa ao telefone menos de 3 MB', async () => {
  const pagina = await entrarNoTeste(servidor, 'Operacional', { deLonge: true })
  const id = 'k3JfQ9dLm2Xp7Rt5Vw1Z'
  const caminho = `orgs/alfa/rondas_execucoes/${id}`
  await servidor.banco.gravar(caminho, { status: 'em_andamento', passagens: [], trilha: [], ultimaPosicao: null })
  // One hour is measured and then scaled up, so the loop need not run for two weeks.
  const posicoes = 60
  for (let i = 0; i < posicoes; i++) {
    // A shift of at most 0.0001 degrees, about 11 m, keeps successive readings from being
    // identical, which would make the cost look lower.
    const tremor = (semente: number) => Math.sin(i * semente) * 0.0001
    const lida = { lat: -22.903512 + tremor(12.9898), lng: -43.209634 + tremor(78.233), precisaoM: 12 + (i % 7) }
    // Read again on each turn because `comPosicao` smooths against the `ultimaPosicao` left by the
    // previous one.
    const execucao = (await servidor.banco.ler<ExecucaoRonda>(caminho))!
    await mudarVolta(
      id,
      ...comPosicao(execucao, lida, new Date(Date.UTC(2026, 10, 30, 22, i, i % 60, i * 7)).toISOString(), 'k3JfQ9'),
    )
  }
  expect((await servidor.banco.ler<ExecucaoRonda>(caminho))?.trilha).toHaveLength(posicoes)
  // Two weeks have 14 × 24 × 60 = 20,160 minutes, so each position may cost about 148 bytes at
  // most.
  expect((pagina.bytesMandados / posicoes) * 14 * 24 * 60).toBeLessThan(3_000_000)
})

test('a trilha que enche e rareia num telefone não leva as posições que outro mandou entretanto', async () => {
  await entrarNoTeste(servidor, 'Operacional')
  const id = 'doisTelefones'
  const caminho = `orgs/alfa/rondas_execucoes/${id}`
  const posicao = (aparelho: string, minuto: number) => {
    // Minutes past 59 roll over into hours: 700 becomes 11:40.
    const em = new Date(Date.UTC(2026, 10, 30, 0, minuto)).toISOString()
    return { lat: -22.9, lng: -43.2, precisaoM: 10, em, origem: 'tela', aparelho }
  }
  const cheia = Array.from({ length: MAX_LEITURAS_NA_TRILHA }, (_, minuto) => posicao('um', minuto))
  const doOutro = [posicao('dois', 700), posicao('dois', 701)]
  const guardada = { status: 'em_andamento', passagens: [], trilha: [...cheia, ...doOutro], ultimaPosicao: null }
  await servidor.banco.gravar(caminho, guardada)
  // Este telefone ainda não sabe do outro.
  const { em, ...lida } = posicao('um', MAX_LEITURAS_NA_TRILHA)
  // `comPosicao` gets `cheia` alone, while the stored trail also holds the two readings in
  // `doOutro`; writing the whole trail back would erase them.
  await mudarVolta(id, ...comPosicao({ trilha: cheia, ultimaPosicao: null }, lida, em, 'um'))
  const { trilha } = (await servidor.banco.ler<ExecucaoRonda>(caminho))!
  expect(trilha.filter(({ aparelho }) => aparelho === 'dois')).toEqual(doOutro)
  expect(trilha.length).toBeLessThan(200)
  expect(trilha).toContainEqual(posicao('um', MAX_LEITURAS_NA_TRILHA))
})

test('quem rende outro sem sinal acaba a ronda dele no minuto em que começa a sua; recusada esta, a dele continua', async () => {
  const pagina = await entrarNoTeste(servidor, 'Operacional')
  const lida = (id: string) => servidor.banco.ler<ExecucaoRonda>(`orgs/alfa/rondas_execucoes/${id}`)
  const ronda = {
    id: 'r1',
    nome: 'Guarita',
    tipo: 'permanencia',
    checkpoints: [],
    visivelA: ['p1'],
  } as unknown as Ronda
  await servidor.banco.gravar('orgs/alfa/rondas/r1', { ...ronda })
  const deAna = { rondaId: 'r1', status: 'em_andamento', funcionarioNome: 'Ana', finalizadaEm: null, passagens: [] }
  await servidor.banco.gravar('orgs/alfa/rondas_execucoes/deAna', deAna)
  const render = (qual: Ronda) =>
    comecarRonda({
      ronda: qual,
      guarda: { funcionarioId: 'f2', nome: 'Bia' },
      identificacao: { autenticacao: 'rubrica', rubricaDataUrl: 'data:,' },
      rendidaId: 'deAna',
      uid: servidor.uids.Operacional,
    })
  // No round was stored under `apagada`, so the start is refused, and the closing sent in the same
  // batch must fall with it.
  await expect(render({ ...ronda, id: 'apagada' })).rejects.toThrow('Não consegui iniciar a ronda.')
  expect(await lida('deAna')).toMatchObject({ status: 'em_andamento', finalizadaEm: null })

  pagina.semRede()
  const { id } = await render(ronda)
  pagina.voltarRede()
  await vi.waitFor(async () => expect(await lida(id)).toMatchObject({ funcionarioNome: 'Bia', status: 'em_andamento' }))
  // Read once, without waiting: both writes share a batch, so once the new round is there the old
  // one is already closed.
  expect(await lida('deAna')).toMatchObject({ status: 'concluida', finalizadaEm: (await lida(id))!.iniciadaEm })
})
