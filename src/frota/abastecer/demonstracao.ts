/*
 * Makes up the fuellings of the demonstration from inspections, vehicles and field expenses that
 * other parts have already generated. `doCarro` follows the km of a car's returns and fills the
 * tank when enough has been burnt, and some cars then have their last fuelling altered so that
 * there is something to check. Fuel expenses paid by staff become a second group, with a receipt
 * and a refund request. Both groups go through `montarAbastecimento`, so they have the same shape
 * as real records.
 */
import { paraISO, paraMs } from '@/data/calendario/fuso'
import { fotoDeExemplo } from '@/data/demonstracao/foto'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { criarSorteio, type Sorteio } from '@/data/demonstracao/sorteio'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { Despesa } from '@/data/lancamentos/despesa'
import type { DespesaDeCampo } from '@/financeiro/reembolsar/tipos'
import { caminhoDoCupom } from '../fotos/caminhos'
import { naOrdemDoTempo } from '../regras/frota'
import { comCasas } from '../regras/valores'
import { lerVeiculo } from '../regras/veiculo'
import { lerVistoria } from '../regras/vistoria'
import type { Abastecimento, Veiculo, Vistoria } from '../tipos'
import { combustivelConhecido, type DadosDoAbastecimento, montarAbastecimento } from './abastecimento'
import { pedidoDeReembolso } from './pedidoDeReembolso'

const POSTOS = ['Posto Mirante', 'Posto da Ponte', 'Auto Posto Girassol', 'Posto Avenida']
/**
 * Centavos per litre. A fuel that is not listed here is charged at the petrol price in
 * `abastecer`.
 */
const PRECOS: Partial<Record<string, number>> = { gasolina: 589, etanol: 419, diesel: 612 }
const MINUTO = 60_000

/**
 * A negative number of minutes goes forward: -90 lands an hour and a half later.
 */
const antesDe = (em: string, minutos: number): string => paraISO((paraMs(em) ?? 0) - minutos * MINUTO)

/**
 * Places the stop 10 to 25 minutes and 2 km before the car is returned. `volta.km` must not be
 * null, which `doCarro` sees to before calling. The value may have a fraction of a centavo,
 * rounded later by `montarAbastecimento`.
 */
function abastecer(veiculo: Veiculo, volta: Vistoria, litros: number, sorteio: Sorteio): DadosDoAbastecimento {
  const combustivel = combustivelConhecido(veiculo.combustivel)
  const quem = { uid: volta.motoristaUid, nome: volta.motoristaNome }
  return {
    veiculoId: veiculo.id,
    placa: veiculo.placa,
    em: antesDe(volta.em, sorteio.inteiro(10, 25)),
    km: volta.km! - 2,
    litros: comCasas(litros, 2),
    valorCentavos: litros * (PRECOS[combustivel] ?? 589),
    combustivel,
    tanqueCheio: sorteio.chance(0.9),
    fornecedor: sorteio.um(POSTOS),
    cupom: null,
    fotoPainel: null,
    fotoPainelOrigem: null,
    fotoPainelHash: null,
    assinado: false,
    geo: null,
    pagamento: sorteio.chance(0.7) ? 'cartao' : 'empresa',
    despesaCampoId: null,
    motorista: quem,
    autor: quem,
  }
}

/**
 * Returns only the fields to replace. `anterior` is the fuelling just before in the same car,
 * needed to place a second one close to it.
 */
type Mudanca = (
  feito: DadosDoAbastecimento,
  veiculo: Veiculo,
  anterior: DadosDoAbastecimento,
) => Partial<DadosDoAbastecimento>

/** O último abastecimento de alguns carros traz o que a tela manda conferir. */
const PARA_CONFERIR: readonly Mudanca[] = [
  () => ({ km: null }),
  (_, { tanqueLitros }) => ({ litros: (tanqueLitros ?? 50) * 1.3, tanqueCheio: true }),
  ({ km }) => ({ km: (km ?? 0) - 900 }),
  ({ litros }) => ({ litros: comCasas((litros ?? 0) * 1.7, 2) }),
  (_, __, { em, km }) => ({ em: antesDe(em, -90), km: (km ?? 0) + 12, litros: 9, tanqueCheio: false }),
]

/** Enche-se o tanque na volta, quando o carro já andou o bastante. */
function doCarro(veiculo: Veiculo, vistorias: readonly Vistoria[], sorteio: Sorteio): DadosDoAbastecimento[] {
  const ehMoto = veiculo.tipo === 'moto'
  // Drawn once per car, so its consumption stays steady and an altered fuelling stands out against
  // it.
  const kmPorLitro = ehMoto ? sorteio.inteiro(28, 36) : sorteio.inteiro(8, 12)
  const tanque = veiculo.tanqueLitros ?? 50
  const feitos: DadosDoAbastecimento[] = []
  let desde = vistorias[0]?.km ?? 0
  for (const vistoria of vistorias) {
    const { tipo, km, status } = vistoria
    // Only returns that were not rejected and have a km count; the rest do not move `desde`.
    if (tipo !== 'Devolução' || status === 'Reprovada' || km === null) continue
    const gastou = (km - desde) / kmPorLitro
    // Below 45% of the tank the car goes on without stopping, and the km keep adding up until a
    // later return. With 50 L and 10 km/L, that takes 225 km.
    if (gastou < tanque * 0.45) continue
    // Varies the litres by up to 5% either way, never beyond the tank.
    feitos.push(abastecer(veiculo, vistoria, Math.min(tanque, gastou * (sorteio.inteiro(95, 105) / 100)), sorteio))
    desde = km
  }
  return feitos
}

/**
 * The parts in `depoisDe` must run first, because `gerar` reads their vehicles, inspections, field
 * expenses and bills from `acervo`.
 */
export const parte: ParteDaDemonstracao = {
  depoisDe: ['frota', 'financeiro/reembolsar', 'financeiro/pagar'],
  gerar(_, acervo, ambiente) {
    const sorteio = criarSorteio('abastecimentos')
    const vistorias = agruparPor(
      acervo('vistorias').map(dados => lerVistoria(dados, dados.id)),
      ({ veiculoId }) => veiculoId,
    )
    const veiculos = acervo('veiculos').map(dados => lerVeiculo(dados, dados.id))
    // Counts across all the cars, so each alteration is used once.
    let casos = 0
    const registros = veiculos.flatMap(veiculo => {
      // Sorts the list held in the map itself, and the search for the last inspection further down
      // relies on that order.
      const emOrdem = (vistorias.get(veiculo.id) ?? []).sort(naOrdemDoTempo)
      const feitos = doCarro(veiculo, emOrdem, sorteio)
      // Only a car with more than three fuellings is altered, which leaves ordinary stretches to
      // compare with and guarantees a previous one. Once the five alterations are used up, the
      // index runs past the end, gives undefined and the remaining cars stay as they are.
      const mudar = feitos.length > 3 ? PARA_CONFERIR[casos++] : undefined
      return feitos.map((feito, i) => {
        const id = `abastecimento-${veiculo.id}-${i}`
        const mudado = mudar && i === feitos.length - 1 ? { ...feito, ...mudar(feito, veiculo, feitos[i - 1]!) } : feito
        return { id, ...montarAbastecimento(mudado) }
      })
    })
    const contas = mapaPorId(acervo<Despesa>('despesas'))
    // The first active car takes all the fuellings paid by staff. Without such a car the filter
    // below lets none through, which is why the later `!` holds.
    const carroDaRonda = veiculos.find(({ tipo, situacao }) => tipo === 'carro' && situacao === 'ativo')
    const doBolso = acervo<DespesaDeCampo>('despesas_campo')
      .filter(({ tipo }) => tipo === 'combustivel' && carroDaRonda)
      .map(gasto => {
        const id = `abastecimento-${gasto.id}`
        const quem = { uid: gasto.porUid, nome: gasto.porNome }
        const cupom = caminhoDoCupom(ambiente, quem.uid, id)
        // The km comes from the latest inspection before the expense, or is null if there is none.
        const { km = null } = vistorias.get(carroDaRonda!.id)?.findLast(({ em }) => em < gasto.em) ?? {}
        // Litres are worked out backwards from the amount at 600 centavos each: 12000 centavos
        // make 20 L. The tank is not marked full, so these never open or close a consumption
        // stretch.
        const registro: Omit<Abastecimento, 'id' | 'pedidoDeReembolso'> = montarAbastecimento({
          veiculoId: carroDaRonda!.id,
          placa: carroDaRonda!.placa,
          em: gasto.em,
          km,
          cupom,
          litros: gasto.valorCentavos / 600,
          valorCentavos: gasto.valorCentavos,
          combustivel: 'gasolina',
          tanqueCheio: false,
          fornecedor: POSTOS[0]!,
          fotoPainel: null,
          fotoPainelOrigem: null,
          fotoPainelHash: null,
          assinado: false,
          geo: null,
          pagamento: 'proprio',
          despesaCampoId: gasto.id,
          motorista: quem,
          autor: quem,
        })
        // An expense not yet turned into a bill, or whose bill is not found, gives null;
        // `pedidoDeReembolso` tells the two apart by `despesaId`.
        const conta = (gasto.despesaId && contas.get(gasto.despesaId)) || null
        // The example photo is stored under the same path the record keeps in `cupom`, so the
        // receipt can be opened.
        return {
          ...documento('abastecimentos', { id, ...registro, pedidoDeReembolso: pedidoDeReembolso(gasto, conta) }),
          arquivo: { caminho: cupom, bytes: fotoDeExemplo(id) },
        }
      })
    return [...registros.map(registro => documento('abastecimentos', registro)), ...doBolso]
  },
}
