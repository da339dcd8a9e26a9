/*
 * Generates demonstration invoices from the companies, events, values, clients and attendance that
 * earlier parts produced. Billable nights are grouped by month and client, and each group becomes
 * an invoice through the same faturaNova that real data uses, then gets a payment state relative
 * to hoje. The output also updates the billed events and records the numbering counters and the
 * issuing company. Batch order matters, because it decides the numbers and which batches are
 * unsigned, cancelled or partly paid.
 */
import type { ClienteDeEvento } from '@/cadastro/clienteDeEvento'
import type { Empresa } from '@/cadastro/tipos'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { type DocumentoDeExemplo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { juntarValoresDoEvento } from '../noite/valores'
import { protocoloDeIntegridade } from '../termo/protocoloDeIntegridade'
import type { AssinaturaDaCasa, Evento, ValoresDoEvento } from '../tipos'
import type { FaturaDeEvento, PresencaDeEvento } from '../tiposDaNoite'
import { faturaNova, noiteSeCobra, PRAZO_DA_FATURA } from './fatura'

/** As últimas noites do mês ainda esperam a fatura; as dos meses que acabaram já a têm. */
const DIAS_POR_FATURAR = 9

/** As que venceram estão pagas; das outras, há uma com parte recebida. */
function comoEsta(fatura: FaturaNova, i: number, hoje: Dia): FaturaNova {
  const { totalCentavos, dataEmissao, dataVencimento } = fatura
  // Days are ISO strings, so comparing text compares dates. An invoice due today is not yet paid.
  if (dataVencimento < hoje)
    return { ...fatura, status: 'paga', valorPagoCentavos: totalCentavos, pagoEm: dataVencimento }
  // Of the invoices not yet due, those at even positions issued before today get half, rounded to
  // whole centavos: 1001 gives 501. Leaving out the ones issued today keeps yesterday's receipt
  // from preceding the issue date.
  return i % 2 || dataEmissao >= hoje
    ? fatura
    : { ...fatura, valorPagoCentavos: Math.round(totalCentavos / 2), ultimoRecebimentoEm: somarDias(hoje, -1) }
}

type FaturaNova = Omit<FaturaDeEvento, 'id'>

function aceiteDeExemplo(evento: Evento, presencas: readonly PresencaDeEvento[]): AssinaturaDaCasa {
  // The count and the hash both use this list, so they describe the same attendance.
  const daNoite = presencas.filter(({ eventoId }) => eventoId === evento.id)
  return {
    nome: 'Rita Lopes',
    cargo: 'Gerente',
    documento: '',
    totalConferido: daNoite.length,
    em: evento.encerradoEm!,
    hash: protocoloDeIntegridade(evento, daNoite),
  }
}

export const parte: ParteDaDemonstracao = {
  depoisDe: ['cadastro', 'eventos', 'eventos/noite'],
  gerar(hoje, acervo): DocumentoDeExemplo[] {
    const empresa = acervo<Empresa>('empresas')[0]
    if (!empresa) return []
    const valores = mapaPorId(acervo<ValoresDoEvento>('eventos_valores'))
    const clientes = mapaPorId(acervo<ClienteDeEvento>('eventos_clientes'))
    const presencas = acervo<PresencaDeEvento>('eventos_presencas')
    // Takes the later of nine days ago and the first of the month. On 2027-01-20 that is
    // 2027-01-11; on 2027-01-05 it is 2027-01-01, so December is billed in full.
    const faturadasAte = [somarDias(hoje, -DIAS_POR_FATURAR), `${hoje.slice(0, 7)}-01`].sort()[1]!
    const noites = acervo<Evento>('eventos').filter(
      evento => noiteSeCobra(evento) && evento.clienteId && evento.data < faturadasAte,
    )
    const { id, nome, cnpj = '', endereco = '' } = empresa
    // The key is month, then client, as in "2027-01 abc", so sorting the keys gives a stable order
    // by month.
    const lotes = [...agruparPor(noites, ({ clienteId, data }) => `${data.slice(0, 7)} ${clienteId}`)].sort(
      ([a], [b]) => (a < b ? -1 : 1),
    )
    const numeros = new Map<string, number>()
    const documentos = lotes.flatMap(([, dela], i) => {
      const ultima = dela
        .map(({ data }) => data)
        .sort()
        .at(-1)!
      // Issued two days after the last night, but never later than today. The year comes from this
      // date: a batch ending on 2026-12-30 is numbered in 2027.
      const emissao = [somarDias(ultima, 2), hoje].sort()[0]!
      const ano = emissao.slice(0, 4)
      // Um lote em três foi cobrado sem o aceite da casa.
      const eventos = dela.map(evento => ({
        ...juntarValoresDoEvento(evento, valores.get(evento.id)),
        ...(i % 3 && { assinaturaLocal: aceiteDeExemplo(evento, presencas) }),
      }))
      // Each call uses up a number, so call order is numbering order: the first batch's cancelled
      // invoice takes 0001 and its replacement 0002.
      function emitir() {
        numeros.set(ano, (numeros.get(ano) ?? 0) + 1)
        return faturaNova({
          numero: `EV-${ano}/${String(numeros.get(ano)).padStart(4, '0')}`,
          eventos,
          presencas,
          cliente: clientes.get(dela[0]!.clienteId!) ?? null,
          descontoCentavos: 0,
          acrescimoCentavos: 0,
          diasDeVencimento: PRAZO_DA_FATURA,
          observacao: '',
          emissor: { id, nome, cnpj, endereco },
          hoje: emissao,
        })
      }
      // A primeira saiu com um engano, e se refez.
      const cancelada = i === 0 && { ...emitir(), id: 'fatura-evento-cancelada', status: 'cancelada' as const }
      const fatura = comoEsta(emitir(), i, hoje)
      // The events point to the valid invoice, not to the cancelled one.
      const faturamentoAuto = { gerada: true, numero: fatura.numero }
      return [
        ...(cancelada ? [documento('eventos_faturas', cancelada)] : []),
        documento('eventos_faturas', { id: `fatura-evento-${i + 1}`, ...fatura }),
        ...eventos.map(({ id: eventoId, assinaturaLocal = null }) =>
          documento('eventos', { id: eventoId, faturamentoAuto, assinaturaLocal }),
        ),
      ]
    })
    // Read after all batches have run, when the map holds the last number taken in each year,
    // cancelled invoice included.
    return [
      ...documentos,
      ...[...numeros].map(([ano, ultimo]) => documento('eventos_faturas_numeracao', { id: ano, ultimo })),
      documento('config', { id: 'eventos', empresaEmissoraId: id }),
    ]
  },
}
