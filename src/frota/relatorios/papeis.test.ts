/*
 * Feeds one small set of fixtures through the builders of the vehicle sheet, the fleet panel, the
 * per-person usage and the spreadsheets, and demands that the same km, litres and centavos come
 * out of each. The first test compares the raw numbers before it looks at the printed text, so a
 * failure shows whether the calculation or the layout moved. The second follows a fine from its
 * record to the indication paper and its file name, with and without a use to back it. The
 * fixtures are shared by reference, so no test may change them.
 */
import { expect, test } from 'vitest'
import { montarPapel } from '@/data/papel/documentoLayout'
import { lerAbastecimento } from '../abastecer/abastecimento'
import { normalizarManutencao } from '../consertar/manutencao'
import { lerMulta } from '../multas/multa'
import { nomeDoArquivoDaIndicacao, papelDaIndicacao } from '../multas/papelDaIndicacao'
import { lerConfigDaFrota, lerVeiculo } from '../regras/veiculo'
import { lerVistoria } from '../regras/vistoria'
import { montarUsos } from '../usos/usos'
import { fichaDoVeiculo } from './fichaDoVeiculo'
import { painelDaFrota, veiculoDoUso } from './painelDaFrota'
import { papelDaFrotaNoPeriodo, papelDoUsoPorMotorista } from './papeisDaFrota'
import { papelDaFichaDoVeiculo } from './papelDaFicha'
import { linhasDoRankingDaFrota, linhasDosAbastecimentos } from './planilhas'
import { usoPorPessoa } from './usoPorPessoa'

const MAIO = { de: '2026-05-01', ate: '2026-05-31' }
const HOJE = '2026-06-10'
const comum = { marca: { empresa: 'Atalaia' }, emitidoEm: '2026-06-10T12:00:00Z' }
/**
 * The tags in the model and the ampersand in the driver's name further down are deliberate: the
 * papers must print them as &lt;b&gt; and &amp;, which proves the cells escape what comes from the
 * records.
 */
const carro = lerVeiculo({ placa: 'ABC1D23', modelo: '<b>Sedã</b>', kmAtual: 1500 }, 'c')
const dele = { veiculoId: 'c', placa: 'ABC1D23', motoristaUid: 'ana', motoristaNome: 'Ana & Cia' }
const vistorias = [
  lerVistoria({ ...dele, tipo: 'Retirada', em: '2026-05-02T12:00:00Z', km: 1000 }, 'r1'),
  lerVistoria({ ...dele, tipo: 'Devolução', em: '2026-05-02T20:00:00Z', km: 1400, status: 'Aprovada' }, 'd1'),
]
/**
 * Amounts are in centavos, so 240_00 is R$ 240,00. Two of these fills make 80 L and R$ 480,00, and
 * each works out at 24000 / 40 = 600 centavos a litre.
 */
const abastecido = { litros: 40, valorCentavos: 240_00, tanqueCheio: true }
const abastecimentos = [
  lerAbastecimento({ ...dele, ...abastecido, em: '2026-05-02T13:00:00Z', km: 1000 }, 'a1'),
  lerAbastecimento({ ...dele, ...abastecido, em: '2026-05-02T19:00:00Z', km: 1400 }, 'a2'),
]
/**
 * Over 400 km, its 8000 centavos add 20 per km to the 120 of fuel (48000 / 400), hence the R$
 * 1,40/km expected on both papers.
 */
const manutencoes = [
  normalizarManutencao(
    {
      ...dele,
      status: 'concluida',
      abertaEm: '2026-05-05T12:00:00Z',
      concluidaEm: '2026-05-06T12:00:00Z',
      custoCentavos: 80_00,
    },
    'm1',
  ),
]

/** O texto do papel, sem as marcas. */
const texto = (papel: Parameters<typeof montarPapel>[0]) =>
  montarPapel(papel)
    .replace(/<style[\s\S]*?<\/style>|<script[\s\S]*?<\/script>/g, '')
    .replace(/<[^>]+>/g, ' ')
    .replaceAll('\u00a0', ' ')
    .replace(/\s+/g, ' ')

test('a ficha, o relatório da frota e a planilha dizem os mesmos km, litros e centavos', () => {
  const registros = { ...MAIO, vistorias, abastecimentos, manutencoes }
  const ficha = fichaDoVeiculo({ veiculoId: 'c', ...registros, retiradasAbertas: [] })
  const painel = painelDaFrota({
    ...registros,
    veiculos: [carro],
    avariasDe: () => 2,
    config: lerConfigDaFrota(null),
    hoje: HOJE,
  })
  const uso = usoPorPessoa({ ...registros, veiculos: [veiculoDoUso(carro)] })
  const [doCarro] = painel.ranking
  expect([doCarro!.km, doCarro!.litros, doCarro!.gastoCentavos, doCarro!.centavosPorKm]).toEqual([
    ficha.kmRodado,
    ficha.litros,
    ficha.custo.combustivelCentavos,
    ficha.custo.porKm!.totalCentavos,
  ])
  // The distance is 1400 - 1000 = 400. All 80 litres count as spent, but the average is 400 / 40 =
  // 10 km/L, because the first full tank only marks where measuring starts.
  expect([ficha.kmRodado, ficha.litros, painel.consumoMedio, uso.pessoas[0]!.km]).toEqual([400, 80, 10, 400])

  const daFrota = texto(papelDaFrotaNoPeriodo({ ...MAIO, ...comum, painel, uso, filtros: 'ABC1D23' }))
  expect(daFrota).toContain('Previsto × real — nenhum carro medido')
  expect(daFrota).toContain(
    'ABC1D23 · &lt;b&gt;Sedã&lt;/b&gt; 400 80 L R$ 480,00 R$ 1,40/km sem previsto no cadastro · real 10 km/L 2',
  )
  expect(texto(papelDoUsoPorMotorista({ ...MAIO, ...comum, uso }))).toContain('Ana &amp; Cia 400 40 L')
  const daFicha = texto(papelDaFichaDoVeiculo({ ...comum, ficha, veiculo: carro, finalidades: new Map() }))
  expect(daFicha).toContain('Custo por km R$ 1,40/km combustível R$ 1,20 · manutenção R$ 0,20')
  expect(linhasDoRankingDaFrota(painel.ranking)[0]).toMatchObject({ Km: 400, Litros: '80,00', 'Gasto (R$)': '480,00' })
  expect(linhasDosAbastecimentos(abastecimentos)[0]).toMatchObject({ Litros: '40,000', 'R$ por litro': '6,00' })
})

test('a indicação sai com o comprovante da posse, ou diz que falta', () => {
  const multa = lerMulta(
    {
      veiculoId: 'c',
      placa: 'ABC1D23',
      auto: 'E 41/2',
      infracaoEm: '2026-05-02T15:00:00Z',
      valorCentavos: 130_16,
      prazoIndicacao: '2026-06-20',
      condutor: { uid: 'ana', nome: 'Ana', origem: 'uso', usoId: 'r1' },
    },
    'm',
  )
  // The withdrawal and its return pair up into a single use, which is why the proof line names
  // both r1 and d1.
  const [uso] = montarUsos(vistorias, [])
  const pedido = { ...comum, multa, veiculo: carro, cnh: null, empresa: null }
  const comUso = texto(papelDaIndicacao({ ...pedido, uso: uso! }))
  expect(comUso).toContain('vistoria r1 / d1')
  // The amount is twice the fine: 2 × 13016 = 26032 centavos.
  expect(comUso).toContain(
    'Sem a indicação até 20/06/2026, a pessoa jurídica recebe nova multa de duas vezes o valor (R$ 260,32)',
  )
  expect(texto(papelDaIndicacao({ ...pedido, uso: null }))).toContain('anexe o comprovante da posse')
  // The space and the slash of 'E 41/2' must not reach the file name.
  expect(nomeDoArquivoDaIndicacao('ABC1D23', multa.auto)).toBe('indicacao-ABC1D23-auto-E412.pdf')
})
