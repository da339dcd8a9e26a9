/*
 * Looks for an accepted Reinf event of the invoice's month, in the environment the company's
 * configuration now gives, that lists this same invoice. The answer is a sentence to append to
 * another message, or an empty string when no such event is found.
 */
import type { Transacao } from '@nuvem/servidor/banco'
import { ambienteDoEsocial } from '@/cadastro/esocial/ambiente'
import { diaNoFuso } from '@/data/calendario/fuso'
import { mesBr } from '@/data/calendario/textos'
import { soDigitos } from '@/data/texto/basico'
import type { NotaFiscalServico } from '@/faturamento/tipos'
import { COLECOES_DA_REINF, type ConfigDaReinf, type EventoReinf } from '../tipos'

/** A que se cancela, ou substitui, depois de declarada: quem cuida das notas já não volta a esse mês da Reinf. */
export async function avisoDaNotaDeclarada(
  t: Pick<Transacao, 'ler' | 'buscar'>,
  raiz: string,
  { empresaId, faturaId, numeroNfse, dhEmi, autorizadaEm }: NotaFiscalServico,
): Promise<string> {
  // The month is the first seven characters of the day, so 2024-03-31 gives 2024-03. The
  // authorisation time only serves when dhEmi yields no day.
  const perApur = (diaNoFuso(dhEmi) || diaNoFuso(autorizadaEm)).slice(0, 7)
  const config = await t.ler<ConfigDaReinf>(`${raiz}/${COLECOES_DA_REINF.config}/${empresaId}`)
  const aceitos = await t.buscar<EventoReinf>(`${raiz}/${COLECOES_DA_REINF.eventos}`, {
    filtros: [
      ['empresaId', '==', empresaId],
      ['perApur', '==', perApur],
      ['ambiente', '==', ambienteDoEsocial(config)],
      ['situacao', '==', 'aceito'],
    ],
  })
  const numero = soDigitos(numeroNfse)
  // Both the fatura and the number must match, so another note of the same fatura does not raise
  // the warning.
  return aceitos.some(({ notas }) => notas?.some(nota => nota.faturaId === faturaId && nota.numero === numero))
    ? ` Ela já foi declarada: depois da resposta, volte a ${mesBr(perApur)} na EFD-Reinf e toque em "Preparar o mês".`
    : ''
}
