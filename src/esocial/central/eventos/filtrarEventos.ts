/*
 * Narrows events in memory, first by exact fields and by response, then by the search text. The
 * search takes one of two paths: number-like text is matched inside the document numbers, and
 * other text goes to buscarEOrdenar over name, code and receipt.
 */
import { doCatalogo } from '@/cadastro/esocial/catalogoDeEventos'
import { normalizarTexto } from '@/data/texto/basico'
import { buscarEOrdenar } from '@/data/ui/listas/busca'
import type { EventoEsocial } from '../../tipos'
import { temAviso } from '../mensagens'

/**
 * Compared by equality; an empty or absent filter lets the event through.
 */
const CAMPOS = ['empresaId', 'codigo', 'situacao', 'ambiente', 'competencia'] as const

export type FiltroDeEventos = Partial<Record<(typeof CAMPOS)[number] | 'resposta', string>>

/**
 * The first two entries never overlap, since the first excludes what temAviso accepts.
 */
export const RESPOSTAS: readonly { id: string; nome: string; vale: (evento: EventoEsocial) => boolean }[] = [
  { id: 'aceito', nome: 'Aceito sem aviso', vale: evento => evento.situacao === 'aceito' && !temAviso(evento) },
  { id: 'aviso', nome: 'Aceito com aviso', vale: temAviso },
  { id: 'recusa', nome: 'Recusado', vale: ({ situacao }) => situacao === 'rejeitado' },
]

const compacto = (texto: unknown) => normalizarTexto(texto).replace(/[^a-z\d]/g, '')

/**
 * Three or more digits count as a number once punctuation is removed: "123.456" does, "12" does
 * not. Text beginning with ID and a digit does too.
 */
const ehNumero = (texto: string) => /^\d{3,}$/.test(texto.replace(/[./\s-]/g, '')) || /^ID\d/i.test(texto)

export function filtrarEventos(
  eventos: readonly EventoEsocial[],
  filtro: FiltroDeEventos,
  busca = '',
): EventoEsocial[] {
  // An empty or unknown id finds nothing, and then no event is refused by response.
  const resposta = RESPOSTAS.find(({ id }) => id === filtro.resposta)
  const filtrados = eventos.filter(
    evento =>
      evento &&
      CAMPOS.every(campo => !filtro[campo] || filtro[campo] === evento[campo]) &&
      (resposta?.vale(evento) ?? true),
  )
  const texto = busca.trim()
  if (!texto) return filtrados
  if (!ehNumero(texto))
    return buscarEOrdenar(filtrados, texto, ({ rotulo }) => rotulo, {
      extraDe: ({ codigo, recibo }) => [codigo, doCatalogo(codigo)?.nome, recibo].join(' '),
    })
  // Both sides are reduced to letters and digits, so a number matches with or without its
  // punctuation.
  const numero = compacto(texto)
  return filtrados.filter(({ referencia, recibo, idEvento, protocolo }) =>
    [referencia?.cpf, recibo, idEvento, protocolo].some(campo => compacto(campo).includes(numero)),
  )
}
