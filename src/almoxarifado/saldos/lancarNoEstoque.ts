/*
 * Applies one document to an in-memory map of item balances and returns its lines, with costs
 * filled in, plus one movement per effect. For each line, efeitosDaLinha works out signed amounts
 * by place, mudarSaldo writes them into the map, and the average cost and last dates are settled
 * afterwards. The map is shared state changed in place, so a second line of the same item starts
 * from what the first one left. Balance objects are replaced rather than mutated, which lets a
 * line keep its view of the balance before it.
 */
import { somaDe } from '@/data/empresa/somaDe'
import type {
  DocumentoDoAlmoxarifado,
  LinhaDoDocumento,
  MovimentoDoAlmoxarifado,
  SaldoDoAlmoxarifado,
} from '../tiposDoMaterial'
import { custoComACompra } from './custoMedio'
import { diaDoDocumento } from './documentosQueValem'
import { emMilesimos } from './quantidades'
import { chaveDoTamanho, saldoDoItem, saldoNoLocalETamanho } from './saldo'
import { contraparteDoDocumento } from './textosDoDocumento'

/** Os saldos dos itens em jogo, pelo id do item; o lançamento troca os que mudam. */
export type SaldosNaMesa = Map<string, SaldoDoAlmoxarifado>

/**
 * An item missing from the map starts as an empty balance, which enters the map only when
 * mudarSaldo stores the result.
 */
const saldoNaMesa = (saldos: SaldosNaMesa, itemId: string): SaldoDoAlmoxarifado =>
  saldos.get(itemId) ?? { id: itemId, porLocal: {} }

interface Mudanca {
  localId: string
  itemId: string
  tamanho: string | null
  saldo?: number
  reservado?: number
}

/** Soma ao saldo ou à reserva de um item, num local e tamanho. */
export function mudarSaldo(saldos: SaldosNaMesa, mudanca: Mudanca): SaldoDoAlmoxarifado {
  const { localId, itemId, tamanho, saldo = 0, reservado = 0 } = mudanca
  const antes = saldoNaMesa(saldos, itemId)
  const aqui = saldoNoLocalETamanho(antes, localId, tamanho)
  // The nested spreads keep the item's other places and sizes. The balance may go negative (2 less
  // 3 is -1), but the reserve stops at 0.
  const depois: SaldoDoAlmoxarifado = {
    ...antes,
    porLocal: {
      ...antes.porLocal,
      [localId]: {
        ...antes.porLocal[localId],
        [chaveDoTamanho(tamanho)]: {
          saldo: emMilesimos(aqui.saldo + saldo),
          reservado: Math.max(emMilesimos(aqui.reservado + reservado), 0),
        },
      },
    },
  }
  saldos.set(itemId, depois)
  return depois
}

type Cabecalho = Pick<DocumentoDoAlmoxarifado, 'tipo' | 'localId' | 'localDestinoId'>

interface EfeitoDaLinha {
  localId: string
  delta: number
}

/**
 * Gives the sign by document type, before any reversal. A returned piece that is not in good state
 * yields a delta of 0 rather than no effect, so its movement is still recorded.
 */
function efeitosNaPrateleira(
  { tipo, localId, localDestinoId }: Cabecalho,
  { quantidade, estado = 'bom' }: LinhaDoDocumento,
): EfeitoDaLinha[] {
  switch (tipo) {
    case 'entrada':
    case 'ajuste':
      return [{ localId, delta: quantidade }]
    case 'devolucao':
      return [{ localId, delta: estado === 'bom' ? quantidade : 0 }]
    case 'saida':
    case 'perda':
      return [{ localId, delta: -quantidade }]
    case 'transferencia':
      return [
        { localId, delta: -quantidade },
        { localId: localDestinoId ?? localId, delta: quantidade },
      ]
  }
}

const acertadoEm = ({ jaAcertado = [] }: LinhaDoDocumento, localId: string) =>
  jaAcertado.filter(acerto => acerto.localId === localId)

/** Quanto a linha muda o saldo de cada almoxarifado. */
export const efeitosDaLinha = (
  documento: Cabecalho & Pick<DocumentoDoAlmoxarifado, 'estornaDocumentoId'>,
  linha: LinhaDoDocumento,
): EfeitoDaLinha[] =>
  efeitosNaPrateleira(documento, linha).map(({ localId, delta }) => {
    // The effect stays in the list with delta 0, so the movement is written without touching the
    // balance a second time.
    if (linha.jaContadaEm?.includes(localId)) return { localId, delta: 0 }
    const acertado = somaDe(acertadoEm(linha, localId), ({ quantidade }) => quantidade)
    // The sign is reversed first and the adjusted part subtracted after. An exit of 5 with -2
    // already adjusted at this place moves -5 - (-2) = -3.
    return { localId, delta: emMilesimos((documento.estornaDocumentoId ? -delta : delta) - acertado) }
  })

/**
 * A cost counts only as a whole number of centavos; undefined, null and fractions become null,
 * meaning no known cost.
 */
const custoInteiro = (custo: unknown): number | null => (Number.isInteger(custo) ? (custo as number) : null)

/** Sem o que uma contagem já pôs no saldo, ou tirou dele, por conta desta linha. */
const saldoSemALinha = (saldo: SaldoDoAlmoxarifado, { jaAcertado = [] }: LinhaDoDocumento): number =>
  saldoDoItem(saldo).saldo - somaDe(jaAcertado, ({ quantidade }) => quantidade)

/**
 * A purchase without a cost leaves the average as it was. Otherwise the purchase is weighed
 * against the item's whole balance: with 12 on hand and 2 already adjusted for this line, 10 is
 * used.
 */
function custoComAEntrada(saldo: SaldoDoAlmoxarifado, linha: LinhaDoDocumento): number | null {
  const custo = custoInteiro(linha.custoUnitarioCentavos)
  const medio = custoInteiro(saldo.custoMedioCentavos)
  return custo === null
    ? medio
    : custoComACompra(medio, saldoSemALinha(saldo, linha), { quantidade: linha.quantidade, custo })
}

/**
 * ISO days compare as text. A document of 1 June launched after one of 9 June leaves the 9th in
 * place.
 */
const maisRecente = (dia: string, outro: string | undefined): string => (outro && outro > dia ? outro : dia)

/**
 * O único lugar em que um saldo muda por um documento. Devolve as linhas com os custos daquele momento e um movimento
 * para cada efeito. O estorno faz o contrário, da última linha à primeira.
 */
export function lancarNoEstoque(
  documento: Omit<DocumentoDoAlmoxarifado, 'chaveIdempotencia'>,
  saldos: SaldosNaMesa,
): { linhas: LinhaDoDocumento[]; movimentos: MovimentoDoAlmoxarifado[] } {
  const { id, numero, tipo, quando, destino, criadoPor, estornaDocumentoId = '', refaz } = documento
  const estorno = !!estornaDocumentoId
  const dia = diaDoDocumento(documento)
  const movimentos: MovimentoDoAlmoxarifado[] = []

  const lancar = (linha: LinhaDoDocumento): LinhaDoDocumento => {
    const { itemId, tamanho } = linha
    // Must be read before the loop below: the average is weighed over the quantity held before
    // this line enters.
    const antes = saldoNaMesa(saldos, itemId)
    const medio = custoInteiro(antes.custoMedioCentavos)
    const ehEntrada = tipo === 'entrada'
    // O estorno de uma compra refaz o custo pela história do item: `custoMedioSem`.
    const novoMedio = ehEntrada && !estorno ? custoComAEntrada(antes, linha) : medio
    const custosDaLinha = ehEntrada
      ? { custoMedioCentavos: novoMedio, custoMedioAnteriorCentavos: medio }
      : // O que chega depois já traz o custo da hora em que saiu.
        { custoMedioCentavos: linha.custoMedioCentavos ?? medio }
    // A reversal returns its line untouched, with the costs it already carries.
    const comCusto: LinhaDoDocumento = estorno ? linha : { ...linha, ...custosDaLinha }

    for (const { localId, delta } of efeitosDaLinha(documento, linha)) {
      const depois = mudarSaldo(saldos, { localId, itemId, tamanho, saldo: delta })
      const jaAcertado = acertadoEm(linha, localId)
      // Movement ids run on across the lines, so a transfer of two lines gives _1 to _4. In a
      // reversal, _1 belongs to the last line.
      movimentos.push({
        id: `${id}_${movimentos.length + 1}`,
        documentoId: id,
        numero,
        tipo,
        quando,
        localId,
        itemId,
        itemNome: linha.nome ?? '',
        tamanho,
        delta,
        saldoDepois: saldoDoItem(depois, localId).saldo,
        estorno,
        ...(estorno && { estornaDocumentoId }),
        ...(refaz && { refaz }),
        ...(jaAcertado.length && { jaAcertado }),
        destino: destino ?? null,
        destinoNome: contraparteDoDocumento(documento).nome,
        porNome: criadoPor?.nome ?? '',
        custoUnitarioCentavos: ehEntrada
          ? custoInteiro(linha.custoUnitarioCentavos)
          : (comCusto.custoMedioCentavos ?? null),
      })
    }

    // Present by now, because each document type yields at least one effect and mudarSaldo stores
    // the item. The average is taken out and put back only when known, so the field is absent
    // rather than null.
    const { custoMedioCentavos: _, ...semCusto } = saldos.get(itemId)!
    saldos.set(itemId, {
      ...semCusto,
      ...(novoMedio !== null && { custoMedioCentavos: novoMedio }),
      ...(ehEntrada && !estorno && { ultimaEntrada: maisRecente(dia, antes.ultimaEntrada) }),
      ...(tipo === 'saida' && !estorno && { ultimaSaida: maisRecente(dia, antes.ultimaSaida) }),
    })
    return comCusto
  }

  // Undoing runs backwards, then the result is turned round again so the returned lines match the
  // document's order. toReversed leaves the document's own array alone.
  const linhas = estorno ? documento.linhas.toReversed().map(lancar).reverse() : documento.linhas.map(lancar)
  return { linhas, movimentos }
}
