/*
 * Builds the Portuguese sentences that tell who granted an emergency release and who signed off an
 * escort. Both functions only format the record they receive, and parts with no value are left out
 * or replaced by a general wording.
 */
import { ehDiaIso } from '@/data/calendario/dias'
import { dataHoraBrAs, diaEMes } from '@/data/calendario/textos'
import type { BaixaDaEscolta, LiberacaoDaEscolta } from './tipos'

/**
 * Any key other than 'cnv' reads as the course, so a new release key needs its own case here.
 */
const A_LANCAR = (chave: string): string => (chave === 'cnv' ? 'a CNV' : 'o curso de escolta')

export function textoDaLiberacao({
  porNome,
  em,
  chaves,
  lancarAte,
}: Pick<LiberacaoDaEscolta, 'porNome' | 'em' | 'chaves' | 'lancarAte'>): string {
  const quando = em ? ` em ${dataHoraBrAs(em)}` : ''
  const prazo = ehDiaIso(lancarAte) ? ` até ${diaEMes(lancarAte)}` : ''
  return `Liberado em emergência por ${porNome || 'alguém do escritório'}${quando} — lançar ${chaves.map(A_LANCAR).join(' e ')} na ficha${prazo}`
}

export function textoDaBaixa({ por, nome, em, documento, relatorioEnviado, observacao }: BaixaDaEscolta): {
  titulo: string
  detalhe: string
} {
  const doCliente = por === 'cliente'
  // The client's sign-off shows the document, if there is one; the company's says whether the
  // report was sent.
  const sobre = doCliente
    ? documento && `documento ${documento}`
    : relatorioEnviado
      ? 'relatório enviado ao cliente'
      : 'relatório não enviado'
  return {
    titulo: `Baixa dada pel${doCliente ? 'o cliente' : 'a empresa'} — ${nome || por}${em ? `, ${dataHoraBrAs(em)}` : ''}`,
    detalhe: [sobre, observacao].filter(Boolean).join(' · '),
  }
}
