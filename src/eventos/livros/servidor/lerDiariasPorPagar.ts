/*
 * Finds the event diárias that money leaving the bank on a given day may have paid, and prepares
 * one of them to be marked as paid. The first function lists the candidates as expenses. The
 * second takes the id of one such expense, checks it again, and returns it with a `pagar`
 * function, so the caller decides when to write.
 */
import { CAMPO_ID } from '@nuvem/comum/consulta'
import type { Banco } from '@nuvem/servidor/banco'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import type { Despesa } from '@/data/lancamentos/despesa'
import type { MesaDeAlguem } from '@/data/servidor/mesa'
import { lerNoiteDaPessoa } from '../../noite/servidor/noiteNaMesa'
import { foiAoBanco } from '../../pagamentoDaPresenca'
import { lerRegraDoRecibo, reciboDasDiarias } from '../../pagar/servidor/gerarRemessa'
import { gravarPagaPorFora, reciboPorFora } from '../../pagar/servidor/pagarPorFora'
import type { EventoEmLista } from '../../tipos'
import type { DiariaDeEvento, PresencaDeEvento, RemessaDeEvento } from '../../tiposDaNoite'
import {
  DIAS_PARA_SE_PAGAR,
  deNoitesEncerradas,
  diariaPorPagarDoId,
  diariasPorPagar,
  idDaPagaPelaLinha,
  podeSerDaNoite,
} from '../diariasPorPagar'

/** As que um dinheiro que saiu neste dia pode ter pago. */
export async function diariasQuePodeTerPago(
  { t, raiz, ator }: MesaDeAlguem,
  banco: Banco,
  dia: Dia,
): Promise<Despesa[]> {
  // A payment can settle a diária of the same day or of up to DIAS_PARA_SE_PAGAR days before,
  // never a later one.
  const daEpoca = await banco.buscar<DiariaDeEvento>(`${raiz}/eventos_diarias`, {
    filtros: [
      ['data', '>=', somarDias(dia, -DIAS_PARA_SE_PAGAR)],
      ['data', '<=', dia],
    ],
  })
  // Those already sent to the bank and those with no value can't be matched. Leaving here also
  // spares an `in` search with no ids.
  const diarias = daEpoca.filter(um => !foiAoBanco(um) && um.diariaCentavos)
  if (!diarias.length) return []
  const eventoIds = [...new Set(diarias.map(({ eventoId }) => eventoId))]
  const noites = await banco.buscar<EventoEmLista>(`${raiz}/eventos_em_lista`, {
    filtros: [[CAMPO_ID, 'in', eventoIds]],
  })
  const regra = await lerRegraDoRecibo(banco, ator.orgId)
  // Attendances are read only when the rule applies, and only for nights already over, since they
  // serve just to work out the discount.
  const ids = deNoitesEncerradas(diarias, noites).map(({ id }) => id)
  const presencas =
    regra.aplica && ids.length
      ? await banco.buscar<PresencaDeEvento>(`${raiz}/eventos_presencas`, { filtros: [[CAMPO_ID, 'in', ids]] })
      : []
  const { calculo } = await reciboDasDiarias(t, ator.orgId, regra, presencas)
  return diariasPorPagar(diarias, noites, calculo)
}

/** Uma delas, e como a dar por paga neste dia; nula, se já não espera. */
export async function lerDiariaPorPagar(
  mesa: MesaDeAlguem,
  banco: Banco,
  { tituloId, dia, cnpjPagador }: { tituloId: string; dia: Dia; cnpjPagador: string },
) {
  const { t, raiz, ator } = mesa
  // The id must come from this list: one that can't be parsed throws here.
  const { presencaId, inteira } = diariaPorPagarDoId(tituloId)!
  // Read again through `t`, because the diária may have been paid or sent to the bank since it was
  // listed.
  const presenca = await t.ler<PresencaDeEvento>(`${raiz}/eventos_presencas/${presencaId}`)
  if (!presenca || foiAoBanco(presenca) || !podeSerDaNoite(presenca.data, dia)) return null
  const noite = await lerNoiteDaPessoa(t, ator, presenca.eventoId)
  // `inteira` means it went out with no INSS withheld, so no receipt is made and the title is
  // built with an empty discount table.
  const regra = inteira ? null : await lerRegraDoRecibo(banco, ator.orgId)
  const recibo = regra?.aplica ? await reciboPorFora(mesa, regra, [presenca], cnpjPagador) : undefined
  const [titulo] = diariasPorPagar([presenca], [noite], inteira ? { porPresenca: {} } : recibo)
  if (!titulo) return null
  const pagamento = {
    id: idDaPagaPelaLinha(presencaId),
    dia,
    motivo: `linha do banco de ${diaBr(dia)}`,
    presencas: [presenca],
    recibo,
    cnpjPagador,
  }
  // Nothing has been recorded up to here; the payment is written when `pagar` is called.
  return {
    titulo,
    pagar(carimbo: NonNullable<RemessaDeEvento['noExtrato']>[string], mesesConciliados: string[] | undefined) {
      gravarPagaPorFora(mesa, pagamento, { noExtrato: { [presencaId]: carimbo }, mesesConciliados })
    },
  }
}
