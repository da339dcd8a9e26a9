import { noServidor } from '@nuvem/cliente/funcoes'
import { abrirPagina } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, test } from 'vitest'
import { diaDaSemana, diasDoMes, type Mes } from '@/data/calendario/dias'
import type { PoliticaBeneficio } from '../../tipos'
import { APURACOES, type ApuracaoBeneficio } from '../tipos'
import { empresaDeEnsaio } from './paraTestes'

const servidor = await abrirServidorDosTestes()
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
const paginas = { rh: await abrirPagina(servidor, 'RH'), financeiro: await abrirPagina(servidor, 'Financeiro') }
afterAll(() => Promise.all(Object.values(paginas).map(pagina => pagina.fechar())))
const empresaDe = (mes: Mes) => empresaDeEnsaio(servidor.banco, AMBIENTE_DE_TESTE, mes, paginas)

const apurar = (competencia: string) =>
  noServidor<typeof import('./beneficioApurar.funcao')>(
    'beneficioApurar',
    paginas.rh,
  )({
    competencia,
    empresaId: 'ensaio',
    gravar: true,
  })
/** Na manhã seguinte, o que cada mês apurado diz que mudou. */
async function naManhaSeguinte() {
  await servidor.gatilhos.esperar()
  await servidor.rotinas.rodar('apuracoesQueMudaram', AMBIENTE_DE_TESTE, new Date())
  const apuracoes = await servidor.banco.buscar<ApuracaoBeneficio>(`${RAIZ}/${APURACOES}`)
  return Object.fromEntries(
    apuracoes.flatMap(({ competencia, mudouDepois }) => (mudouDepois ? [[competencia, mudouDepois]] : [])),
  )
}

const PARES = Array.from({ length: 14 }, (_, i) => 2 * i + 2)
const UTEIS = diasDoMes('2026-09').flatMap(dia =>
  dia === '2026-09-07' || [0, 6].includes(diaDaSemana(dia)) ? [] : Number(dia.slice(8)),
)

const alfa = await empresaDe('2026-09')
for (const [id, cpf] of Object.entries({ ana: '52998224725', bia: '11144477735', caio: '39053344705' }))
  await alfa.admitir(id, cpf)
await servidor.banco.mesclar(`${RAIZ}/escalas/ana`, { tipoJornada: '5x2' })
await alfa.comprar('2026-09', 'VR')
await alfa.comprar('2026-09', 'VT')

test('a batida digitada depois de apurado o mês devolve o vale no pedido seguinte', async () => {
  await alfa.trabalhar('ana', { dias: UTEIS, faltas: [15] })
  await alfa.trabalhar('bia', {})
  await apurar('2026-09')
  expect(await naManhaSeguinte()).toEqual({})
  const [vr, vt] = [await alfa.congelar('2026-11', 'VR'), await alfa.congelar('2026-11', 'VT')]
  const carga = () => Promise.all([vr, vt].map(pedido => alfa.cargaDe('ana', pedido)))
  expect(await carga()).toEqual([720_00, 180_00])

  await alfa.trabalhar('ana', { dias: UTEIS })
  expect(await naManhaSeguinte()).toEqual({ '2026-09': { pessoas: 1, centavos: 50_00 } })
  const { travas } = await alfa.previa(vr)
  expect(travas.map(({ texto }) => texto.replace(/\s/g, ' ')).join()).toContain(
    'o ponto, uma ausência ou o valor do vale mudou (1 pessoa, +R$ 50,00) depois da apuração',
  )
  await apurar('2026-09')
  expect(await naManhaSeguinte()).toEqual({})
  for (const pedido of [vr, vt]) await alfa.agir('rh', pedido, 'congelar')
  expect(await carga()).toEqual([760_00, 190_00])
})

test('o mês inteiro de afastamento, lançado depois, tira do cartão o que se comprou; antes disso não se sabia dele', async () => {
  const afastado = { id: 'z', motivo: 'inss-doenca', inicio: '2026-08-24' }
  const afastar = (fim: string) =>
    servidor.banco.mesclar(`${RAIZ}/escalas/caio`, { escalaZerada: [{ ...afastado, fim }] })
  const semNada = { '2026-09': { pessoas: 1, centavos: -15 * 50_00 } }
  await afastar('2026-09-28')
  expect(await naManhaSeguinte()).toEqual({})
  await alfa.lancarFalta('caio', 29)
  expect(await naManhaSeguinte()).toEqual(semNada)
  await afastar('2026-09-30')
  expect(await naManhaSeguinte()).toEqual(semNada)
  await apurar('2026-09')
})

test('o valor novo do acordo, digitado com os meses já apurados e o financeiro fechado, paga-se no pedido seguinte', async () => {
  const alfa = await empresaDe('2026-01')
  await alfa.admitir('davi', '16899535009')
  for (const mes of ['2026-01', '2026-02']) {
    await alfa.comprar(mes, 'VR')
    await (await empresaDe(mes)).trabalhar('davi', mes === '2026-02' ? { dias: PARES } : {})
  }
  for (const mes of ['2026-01', '2026-02']) await apurar(mes)
  const dp = `${RAIZ}/config/dp`
  await servidor.banco.mesclar(dp, { fechadoAte: '2026-01' })

  const { politicasBeneficio: politicas } = (await servidor.banco.ler<{ politicasBeneficio: PoliticaBeneficio[] }>(dp))!
  const politicasBeneficio = politicas.flatMap(politica => {
    if (politica.id !== 'act') return politica
    const alimentacao = politica.alimentacao!.map(regra => ({ ...regra, valorCentavos: 46_00 }))
    return [
      { ...politica, substituidaPor: { id: 'act-2', aPartirDe: '2026-01-01' } },
      { ...politica, id: 'act-2', vigenteDe: '2026-01-01', alimentacao },
    ]
  })
  await servidor.banco.mesclar(dp, { politicasBeneficio })
  expect(await naManhaSeguinte()).toMatchObject({
    '2026-01': { pessoas: 1, centavos: 16 * 6_00 },
    '2026-02': { pessoas: 1, centavos: 14 * 6_00 },
  })
  const abril = await alfa.congelar('2026-04', 'VR')
  expect(await alfa.cargaDe('davi', abril)).toBe(690_00)
  expect(await apurar('2026-01')).toMatchObject({ recusa: null, seguintes: ['2026-02', '2026-09'] })
  await apurar('2026-02')
  await alfa.agir('rh', abril, 'congelar')
  expect(await alfa.cargaDe('davi', abril)).toBe(870_00)
})

test('quem é readmitido recomeça do zero: o que sobrou no cartão do contrato que acabou é dele', async () => {
  const alfa = await empresaDe('2026-04')
  await alfa.admitir('gil', '71428793860')
  await alfa.comprar('2026-04', 'VR')
  await alfa.trabalhar('gil', { faltas: [3, 5] })
  for (const mes of ['2026-04', '2026-05']) await apurar(mes)
  const [maio, julho] = [await alfa.congelar('2026-05', 'VR'), await alfa.congelar('2026-07', 'VR')]
  const acerto = async (pedido: string) =>
    (await alfa.ler(pedido)).acertos.find(a => a.funcionarioId === 'gil')?.centavos ?? 0
  expect([await acerto(maio), await acerto(julho)]).toEqual([-80_00, 0])
  await alfa.agir('rh', maio, 'cancelar')

  // Lançada já com maio apurado.
  const contratosAnteriores = [{ admissao: '2026-04-01', desligamentoEm: '2026-04-29' }]
  await servidor.banco.mesclar(`${RAIZ}/funcionarios/gil`, { admissao: '2026-05-04', contratosAnteriores })
  expect((await naManhaSeguinte())['2026-05']).toEqual({ pessoas: 1, centavos: 80_00 })
  const apuradas = await servidor.banco.buscar<ApuracaoBeneficio>(`${RAIZ}/${APURACOES}`)
  for (const { competencia } of apuradas) if (competencia <= '2026-05') await apurar(competencia)
  expect((await naManhaSeguinte())['2026-05']).toBeUndefined()
  await alfa.agir('rh', julho, 'congelar')
  expect([await acerto(await alfa.congelar('2026-05', 'VR')), await acerto(julho)]).toEqual([0, 0])
})
