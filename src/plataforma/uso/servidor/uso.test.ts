/*
 * Runs consolidation, the closing of old months and the daily snapshot against a test server, and
 * checks them through lerFluxoDoMes, the reader the screen uses. The server, the team account and
 * the signed-in page are set up once, before the tests. The tests share that database and must run
 * in order: the second starts from the March batches the first one leaves.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { usarNuvem } from '@nuvem/cliente/nuvem'
import { PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, test } from 'vitest'
import { criarConta } from '@/contador/paraTestes'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { lerFluxoDoMes } from '../lerFluxoDoMes'
import type { UsoDoProjeto } from '../usoDoServidor'
import { consolidarMes, fecharMesesAntigos } from './consolidarMes'

const servidor = await abrirServidorDosTestes()
const { banco, rotinas, uso } = servidor
const pagina = new PaginaDeTeste(servidor.endereco, { privada: true })
afterAll(() => pagina.fechar())
const { senha } = await criarConta(servidor, 'equipe@plataforma.example', { equipe: true })
await pagina.nuvem.autenticacao.entrar('equipe@plataforma.example', senha)
// lerFluxoDoMes receives only a month, so the client has to be put in place before the first test
// calls it.
usarNuvem(pagina.nuvem)

/**
 * The id joins client, day and parte, so a different parte adds another batch to the same day
 * instead of writing over the first. Bytes are a fixed 10 per batch, which is why three batches
 * show 30 below.
 */
const contar = (orgId: string, dia: Dia, leituras: number, parte = 0) =>
  banco.gravar(`uso_dados/${orgId}_${dia}_${parte}`, {
    orgId,
    dia,
    mes: dia.slice(0, 7),
    shard: parte,
    leituras,
    telas: { postos: { l: leituras } },
    colecoes: { postos: { l: leituras, b: 10 } },
  })

test('o mês somado até um dia e os lotes de depois dele dão o uso inteiro, também o que chegou tarde', async () => {
  const leituras = async () =>
    Object.fromEntries(
      Object.entries((await lerFluxoDoMes('2026-03')).porOrg).map(([id, u]) => [id, u.totais.leituras]),
    )
  await contar(AMBIENTE_DE_TESTE, '2026-02-28', 1_000)
  await contar(AMBIENTE_DE_TESTE, '2026-03-01', 1)
  await contar(AMBIENTE_DE_TESTE, '2026-03-10', 20, 3)
  await contar(AMBIENTE_DE_TESTE, '2026-03-11', 300)
  await contar('plataforma', '2026-03-31', 7)
  // 1 + 20 + 300 = 321; the 1,000 of 28 February must stay out.
  const inteiro = { [AMBIENTE_DE_TESTE]: 321, plataforma: 7 }
  expect(await leituras()).toEqual(inteiro)

  // The stored sum now covers 1 + 20, and the 300 of the 11th still comes from its batch. An
  // unchanged total shows that no day is counted twice.
  await consolidarMes(banco, '2026-03-10')
  expect(await leituras()).toEqual(inteiro)
  expect((await lerFluxoDoMes('2026-03')).porOrg[AMBIENTE_DE_TESTE]).toMatchObject({
    consolidadoAte: '2026-03-10',
    telas: { postos: { leituras: 321 } },
    colecoes: { postos: { leituras: 321, bytes: 30 } },
  })

  // This batch arrives for a day already consolidated. The next run sums again from the 1st, so it
  // is picked up: 321 + 4,000 = 4,321.
  await contar(AMBIENTE_DE_TESTE, '2026-03-10', 4_000, 5)
  await consolidarMes(banco, '2026-03-11')
  expect(await leituras()).toEqual({ ...inteiro, [AMBIENTE_DE_TESTE]: 4_321 })
})

test('de um mês antigo fica só a soma, e o lote que chega muito tarde ainda entra nela', async () => {
  const antes = (await lerFluxoDoMes('2026-03')).porOrg[AMBIENTE_DE_TESTE]!
  const lotesDeMarco = () => banco.contar('uso_dados', { filtros: [['mes', '==', '2026-03']] })
  // On 30 April the previous month is March, so only batches before 1 March are closed and the
  // five of March stay. One day later the limit moves to 1 April.
  await fecharMesesAntigos(banco, '2026-04-30')
  expect(await lotesDeMarco()).toBe(5)
  await fecharMesesAntigos(banco, '2026-05-01')
  expect(await lotesDeMarco()).toBe(0)
  // Closing moves consolidadoAte from the 11th to the last day of the month; the rest must be
  // identical, because a sum not yet marked as closed is rebuilt from the batches, not added to.
  const { consolidadoAte: _, ...soma } = antes
  expect((await lerFluxoDoMes('2026-03')).porOrg[AMBIENTE_DE_TESTE]).toEqual({ ...soma, consolidadoAte: '2026-03-31' })

  // March is closed by now, so the late batch is added to the kept sum: 4,321 + 50,000. The second
  // run finds no batch left and must not add it again.
  await contar(AMBIENTE_DE_TESTE, '2026-03-20', 50_000)
  await fecharMesesAntigos(banco, '2026-05-02')
  await fecharMesesAntigos(banco, '2026-05-03')
  expect((await lerFluxoDoMes('2026-03')).porOrg[AMBIENTE_DE_TESTE]?.totais.leituras).toBe(54_321)
})

test('o retrato do dia é pedido na tela, e toda noite só com o interruptor ligado', async () => {
  const agora = noServidor<typeof import('./usoDadosAgora.funcao')>('usoDadosAgora', { nuvem: pagina.nuvem })
  expect(await agora({ testarMonitoramento: true })).toEqual({ retrato: { situacao: 'ok', erro: null } })
  const [retrato] = (await lerFluxoDoMes(hoje().slice(0, 7))).retratos
  expect(retrato).toMatchObject({ dia: hoje(), erroGeral: null, banco: { leituras: expect.any(Number) } })
  expect(retrato!.banco.gravacoes).toBeGreaterThan(5)

  const ontem = somarDias(hoje(), -1)
  // Today's count is copied to yesterday because the routine only looks at past days and skips
  // those the server has no count for.
  await banco.gravar(`uso_do_servidor/${ontem}`, (await uso.lerDia(hoje()))!)
  await rotinas.rodar('usoDosDados')
  expect(await banco.ler(`uso_dados_projeto/${ontem}`)).toBeNull()
  // A snapshot that already exists is redone even with the switch off. This one has no gravacoes,
  // so finding them afterwards proves it was rewritten.
  await banco.gravar(`uso_dados_projeto/${ontem}`, { dia: ontem, banco: { leituras: 1 } })
  await rotinas.rodar('usoDosDados')
  expect((await banco.ler<UsoDoProjeto>(`uso_dados_projeto/${ontem}`))!.banco.gravacoes).toBeGreaterThan(5)
  // With the snapshot gone, only the switch can make the routine write this day again.
  await banco.apagar(`uso_dados_projeto/${ontem}`)
  await banco.gravar('uso_dados_config/geral', { monitoramentoLigado: true })
  await rotinas.rodar('usoDosDados')
  expect(await banco.ler(`uso_dados_projeto/${ontem}`)).toMatchObject({ dia: ontem, erroGeral: null })
})
