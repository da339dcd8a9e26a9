/*
 * Exercises the eSocial actions end to end against a test server and a test government that
 * records the requests it gets. The tests share one database, one company and one list of
 * requests, so their order matters: the last one examines requests made by the one before it.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { abrirPagina } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, test, vi } from 'vitest'
import { hoje } from '@/data/calendario/fuso'
import { empresaPronta } from '../../empregador/paraTestes'
import { errosNoEsquema } from '../../montagem/esquemasDeTeste'
import { testeComEsquemas } from '../../montagem/paraTestes'
import { abrirGovernoDeTeste, certificadoDeTeste } from '../../servidor/governo/paraTestes'
import { eventoDeOutroSistema } from '../paraTestes'
import type { EventoBaixado } from '../tipos'

// Only `hoje` is replaced, starting on day 7, when reading is still closed; the rest of the module
// stays real.
vi.mock('@/data/calendario/fuso', async original => ({
  ...(await original<object>()),
  hoje: vi.fn(() => '2026-12-07'),
}))

const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
/**
 * Comes before the server, which needs its variables to reach it.
 */
const governo = await abrirGovernoDeTeste()
const servidor = await abrirServidorDosTestes({ variaveis: governo.variaveis })
const admin = await abrirPagina(servidor, 'Admin')
const rh = await abrirPagina(servidor, 'RH')
afterAll(() => Promise.all([admin.fechar(), rh.fechar(), governo.fechar()]))
const { banco } = servidor
await banco.gravar(`${RAIZ}/empresas/norte`, empresaPronta())

/**
 * Waits for the triggers before returning, because the download runs in one after the action has
 * answered; without that, the checks would look too early. Acts as Admin unless another page is
 * given.
 */
async function pedir(acao: string, resto: object, { nuvem } = admin) {
  const chamar = noServidor<typeof import('../../servidor/esocialAcao.funcao')>('esocialAcao', { nuvem })
  const resposta = await chamar({ acao, empresaId: 'norte', ...resto })
  await servidor.gatilhos.esperar()
  return resposta
}

test('a produção só liga com o Admin, o motivo, o CNPJ, um lote de teste e as rubricas conferidas', async () => {
  const tudo = { ambiente: 'producao', motivo: 'Virada', confirmacao: '11222333000181' }
  const ligar = (resto = {}) => pedir('configurarAmbiente', { ...tudo, ...resto })
  // The environment is also the document id, so the second lot doesn't overwrite the first.
  const lote = (ambiente: string) =>
    banco.gravar(`${RAIZ}/esocial_lotes/${ambiente}`, { empresaId: 'norte', situacao: 'processado', ambiente })
  // A processed lot in `falso` doesn't count as a test, and the rubrica is still unchecked, hence
  // the two pending items. The `restrita` lot and the check date then settle both.
  await lote('falso')
  await banco.gravar(`${RAIZ}/esocial_tabelas/r`, { empresaId: 'norte', tipo: 'rubrica', dados: { natRubr: '1000' } })
  expect(await ligar()).toMatchObject({ pendencias: [{ chave: 'producao.teste' }, { chave: 'producao.rubricas' }] })
  await lote('restrita')
  await banco.atualizar(`${RAIZ}/esocial_tabelas/r`, { conferidaEm: '2026-01-01' })
  await expect(pedir('configurarAmbiente', tudo, rh)).rejects.toThrow('Só o Admin')
  // Each attempt spoils one thing: a motive that is too short, then a CNPJ with its last digit
  // changed.
  for (const falta of [{ motivo: 'ok' }, { confirmacao: '11222333000182' }]) expect((await ligar(falta)).ok).toBe(false)
  expect((await ligar()).ok).toBe(true)
  // Leaving production is also reserved to the Admin.
  await expect(pedir('configurarAmbiente', { ...tudo, ambiente: 'falso' }, rh)).rejects.toThrow('Só o Admin')
})

test('a leitura espera o dia 8, respeita o teto e continua de onde a resposta foi cortada', async () => {
  const minutosAtras = (n: number) => new Date(Math.floor(Date.now() / 60_000 - n) * 60_000).toISOString()
  // Sixty events one minute apart, from 500 down to 441 minutes ago, which is more than this small
  // ceiling reads in one day.
  governo.historico.push(
    ...Array.from({ length: 60 }, (_, i) =>
      eventoDeOutroSistema('evtTabRubrica', i, `<codRubr>${i}</codRubr>`, minutosAtras(500 - i)),
    ),
  )
  // Refused because the certificate is only sent on the next line.
  expect((await pedir('baixarDoEsocial', { teto: 2 })).ok).toBe(false)
  await pedir('enviarCertificado', certificadoDeTeste(empresaPronta().cnpj))
  // Returns the running total of requests, not the day's count. The mocked day stays set after the
  // call.
  const noDia = async (dia: string, resto = {}) => {
    vi.mocked(hoje).mockReturnValue(dia)
    await pedir('baixarDoEsocial', { teto: 2, ...resto }, rh)
    return governo.pedidos.length
  }
  // Day 7 makes none, day 8 uses its two, asking again on day 8 adds none, and day 9 brings the
  // total to four.
  expect([
    await noDia('2026-12-07'),
    await noDia('2026-12-08'),
    await noDia('2026-12-08'),
    await noDia('2026-12-09'),
  ]).toEqual([0, 2, 2, 4])
  // All sixty arrive once each, though the reading was split over two days.
  const eventos = await banco.buscar<EventoBaixado>(`${RAIZ}/esocial_baixa_eventos`)
  expect(eventos.filter(({ dados }) => dados?.tipo === 'rubrica')).toHaveLength(60)
  expect(await banco.ler(`${RAIZ}/esocial_baixas/norte`)).toMatchObject({ situacao: 'concluida' })

  // An answer that isn't the expected XML ends the day after one request, taking the total from 4
  // to 5, and the person's `feitas` stays at 0. The typed CPF loses its punctuation in the
  // document id.
  governo.responder = () => ({ texto: '<html/>' })
  expect(await noDia('2026-12-10', { cpfsExtras: ['123.456.789-09'] })).toBe(5)
  expect(await banco.ler(`${RAIZ}/esocial_baixa_pessoas/norte_12345678909`)).toMatchObject({ feitas: 0 })
})

testeComEsquemas('os pedidos feitos valem nos esquemas', () => {
  for (const { operacao = '', corpo } of governo.pedidos) {
    // The schema file uses the noun where the operation uses the verb: `Consultar` becomes
    // `Consulta`.
    const esquema = operacao.replace('Consultar', 'Consulta').replace('Solicitar', 'Solicitacao')
    // Only the inner eSocial element is validated, cut out of the request body; the `s` flag lets
    // the match cross line breaks.
    expect(
      errosNoEsquema(/<eSocial .*<\/eSocial>/s.exec(corpo)![0], `esocial/comunicacao/${esquema}-v1_0_0.xsd`),
    ).toEqual([])
  }
})
