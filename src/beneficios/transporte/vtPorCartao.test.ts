/*
 * Checks how a person's monthly transport load is divided among cards, and how the loads of
 * several people add up per system with the operator's fee. Both parts work on the same two fares
 * and the same month, without integrations. People are built so that value and load agree unless a
 * case makes them differ.
 */
import { expect, test } from 'vitest'
import type { CartaoDeVt, TrechoDeVt } from '@/cadastro/tipos'
import { fonteDaBase } from '@/data/base/fonte'
import type { TarifaVt } from '../tipos'
import { dividirVtPorCartao, resumoVtPorSistema, type VtDaPessoa } from './vtPorCartao'

/**
 * With two trips a day the bus costs 940 and the train 1710, together 2650.
 */
const tabela: TarifaVt[] = [
  { id: 'onibus', nome: 'Ônibus', modo: 'onibus', valorCentavos: 470, sistema: 'jae' },
  { id: 'trem', nome: 'Trem', modo: 'trem', valorCentavos: 855, sistema: 'riocard' },
]
const MES = { competencia: '2026-06', tabela, integracoes: [] }
const trecho = (tarifaId: string | null, tarifaCentavos = 0): TrechoDeVt => ({
  id: tarifaId ?? 'van',
  descricao: 'Van',
  modo: 'onibus',
  tarifaId,
  tarifaCentavos,
  viagensDia: 2,
})
const ROTA = [trecho('onibus'), trecho('trem')]

/**
 * The default 2650 is exactly what ROTA costs, so the value closes with the route; a load passed
 * by hand breaks the agreement with value × 20 days.
 */
function pessoa(
  trechos: TrechoDeVt[],
  cartoes: CartaoDeVt['operadora'][],
  valorDiaCentavos = 2650,
  carregarCentavos = valorDiaCentavos * 20,
): VtDaPessoa {
  const valeTransporte = { trechos, cartoes: cartoes.map(operadora => ({ id: operadora, operadora })) }
  return {
    func: { id: 'ana', nome: 'Ana', empresaId: 'a', valeTransporte },
    valorDiaCentavos,
    dias: 20,
    carregarCentavos,
  }
}

// Over 20 days, 940 gives 18.800 and 1710 gives 34.200. In the last case the loose leg is 600 × 20
// = 12.000, and joins the 18.800 of the bus on the only card: 30.800.
test.each([
  ['cada trecho no seu cartão', pessoa(ROTA, []), { jae: 18_800, riocard: 34_200 }, ''],
  [
    'valor que não fecha com a rota',
    pessoa(ROTA, [], 2700),
    { fora: 54_000 },
    'confira as tarifas dos trechos — e a ficha não tem cartão ativo',
  ],
  [
    'carga digitada, um cartão',
    pessoa(ROTA, ['jae'], 2650, 60_000),
    { jae: 60_000 },
    'Ana: o "A carregar" da tela não é valor-dia × dias — foi para o Jaé',
  ],
  [
    'carga digitada, dois cartões',
    pessoa(ROTA, ['jae', 'riocard'], 2650, 60_000),
    { fora: 60_000 },
    'a ficha tem Jaé e Riocard Mais',
  ],
  [
    'valor do perfil',
    pessoa([], ['riocard'], 960),
    { riocard: 19_200 },
    'o valor vem do perfil de benefício (sem rota)',
  ],
  [
    'trecho avulso somado ao único cartão',
    pessoa([trecho(null, 300), trecho('onibus')], ['jae'], 1540),
    { jae: 30_800 },
    'Van: tarifa avulsa (fora da tabela)',
  ],
])('%s', (_, vt, cargas, frase) => {
  const { partes, fora } = dividirVtPorCartao(vt, MES, fonteDaBase())
  const lidas = partes.map(({ sistema, carregarCentavos }) => [sistema, carregarCentavos])
  // Compared as ordered pairs, so the order of the cards counts too, with the part left out at the
  // end.
  expect([...lidas, ...(fora ? [['fora', fora.valorCentavos]] : [])]).toEqual(Object.entries(cargas))
  expect(fora?.motivo ?? partes[0]?.nota ?? '').toContain(frase)
})

// The 9% rate starts on the 2nd and is not used for June. Company b buys through the portal, so
// the 2,5% falls only on the 34.200 of company a: 855. The person without route or card brings 100
// × 20 = 2000 to the line without a system, which comes last.
test('a taxa é a do mês, e só de quem não compra pelo portal', () => {
  const de = (id: string, empresaId: string, vt: VtDaPessoa) => ({ ...vt, func: { ...vt.func, id, empresaId } })
  const taxa = { id: 't', sistema: 'riocard', condicao: '', fonte: '' }
  const resumo = resumoVtPorSistema(
    {
      ...MES,
      pessoas: [de('c', 'a', pessoa([], [], 100)), de('a', 'a', pessoa(ROTA, [])), de('b', 'b', pessoa(ROTA, []))],
      compraPorEmpresa: { b: { compraPorSistema: { riocard: 'portal' } } },
      taxas: [
        { ...taxa, desde: '2026-01-01', pct: 2.5 },
        { ...taxa, desde: '2026-06-02', pct: 9 },
      ],
    },
    fonteDaBase(),
  )
  expect(resumo).toMatchObject([
    { sistema: 'jae', carregarCentavos: 37_600, pessoas: 2, taxa: null, taxaPorPadrao: false },
    { sistema: 'riocard', carregarCentavos: 68_400, taxaCentavos: 855, taxaPorPadrao: true, empresasNoPortal: 1 },
    { sistema: null, carregarCentavos: 2000, pessoas: 1, taxaCentavos: 0 },
  ])
})
