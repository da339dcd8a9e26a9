import { noServidor } from '@nuvem/cliente/funcoes'
import { abrirPagina } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, test } from 'vitest'
import type { PoliticaBeneficio } from '../../tipos'
import { APURACOES, type ApuracaoBeneficio } from '../tipos'
import { empresaDeEnsaio } from './paraTestes'

const servidor = await abrirServidorDosTestes()
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
const paginas = { rh: await abrirPagina(servidor, 'RH'), financeiro: await abrirPagina(servidor, 'Financeiro') }
afterAll(() => Promise.all(Object.values(paginas).map(pagina => pagina.fechar())))
const alfa = await empresaDeEnsaio(servidor.banco, AMBIENTE_DE_TESTE, '2026-06', paginas)

const apurar = (competencia: string) =>
  noServidor<typeof import('./beneficioApurar.funcao')>(
    'beneficioApurar',
    paginas.rh,
  )({
    competencia,
    empresaId: alfa.empresaId,
    gravar: true,
  })
/** Na manhã seguinte, o que cada mês apurado diz que mudou. */
async function naManhaSeguinte() {
  await servidor.gatilhos.esperar()
  await servidor.rotinas.rodar('apuracoesQueMudaram', AMBIENTE_DE_TESTE, new Date())
  const apuracoes = await servidor.banco.buscar<ApuracaoBeneficio>(`${RAIZ}/${APURACOES}`)
  return Object.fromEntries(apuracoes.map(({ competencia, mudouDepois }) => [competencia, mudouDepois ?? null]))
}
const carga = async (pedidoId: string) => (await alfa.ler(pedidoId)).totais

for (const [id, cpf] of Object.entries({ ana: '52998224725', bia: '11144477735', caio: '39053344705' }))
  await alfa.admitir(id, cpf)
await alfa.comprar('2026-06', 'VR')
await alfa.comprar('2026-06', 'VT')

test('a batida digitada depois de apurado o mês devolve o vale no pedido seguinte', async () => {
  await alfa.trabalhar('ana', { faltas: [15] })
  await alfa.trabalhar('bia', {})
  await apurar('2026-06')
  expect(await naManhaSeguinte()).toEqual({ '2026-06': null })
  const antes = await alfa.congelar('2026-08', 'VR')
  const comDesconto = await carga(antes)

  await alfa.trabalhar('ana', {})
  expect(await naManhaSeguinte()).toEqual({ '2026-06': { pessoas: 1, centavos: 50_00 } })
  const { travas } = await alfa.previa(antes)
  expect(travas.map(({ texto }) => texto.replace(/\s/g, ' ')).join()).toContain(
    'o ponto, uma ausência ou o valor do vale mudou (1 pessoa, +R$ 50,00) depois da apuração',
  )
  await apurar('2026-06')
  expect(await naManhaSeguinte()).toEqual({ '2026-06': null })
  await alfa.agir('rh', antes, 'congelar')
  expect((await carga(antes)).totalCentavos).toBe(comDesconto.totalCentavos + 40_00)
})

test('o mês inteiro de afastamento, lançado depois, tira do cartão o que se comprou; antes disso não se sabia dele', async () => {
  const afastado = { id: 'z', motivo: 'inss-doenca', inicio: '2026-05-24' }
  const afastar = (fim: string) =>
    servidor.banco.mesclar(`${RAIZ}/escalas/caio`, { escalaZerada: [{ ...afastado, fim }] })
  const semNada = { '2026-06': { pessoas: 1, centavos: -15 * 50_00 } }
  await afastar('2026-06-28')
  expect(await naManhaSeguinte()).toEqual({ '2026-06': null })
  await alfa.lancarFalta('caio', 29)
  expect(await naManhaSeguinte()).toEqual(semNada)
  await afastar('2026-06-30')
  expect(await naManhaSeguinte()).toEqual(semNada)
  await apurar('2026-06')
})

test('o valor novo do acordo, digitado depois, muda o mês apurado, e os seguintes refazem-se com ele', async () => {
  await alfa.comprar('2026-07', 'VR')
  await apurar('2026-07')
  const dp = await servidor.banco.ler<{ politicasBeneficio: PoliticaBeneficio[] }>(`${RAIZ}/config/dp`)
  const politicasBeneficio = dp!.politicasBeneficio.flatMap(politica => {
    if (politica.id !== 'act') return politica
    const alimentacao = politica.alimentacao!.map(regra => ({ ...regra, valorCentavos: 46_00 }))
    return [
      { ...politica, substituidaPor: { id: 'act-2', aPartirDe: '2026-06-01' } },
      { ...politica, id: 'act-2', vigenteDe: '2026-06-01', alimentacao },
    ]
  })
  await servidor.banco.mesclar(`${RAIZ}/config/dp`, { politicasBeneficio })
  expect(await naManhaSeguinte()).toEqual({ '2026-06': { pessoas: 2, centavos: 2 * 15 * 6_00 }, '2026-07': null })
  expect(await apurar('2026-06')).toMatchObject({ recusa: null, seguintes: ['2026-07'] })
})
