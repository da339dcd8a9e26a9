/*
 * Table cell pieces that put a main text over an optional supporting line, with a variant that
 * adds an avatar and a link to a person's name.
 */
import type { ReactNode } from 'react'
import { Avatar } from '@/data/ui/pagina/Avatar'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'

/**
 * Without min-w-0 a flex parent would not let this shrink below its text, and the truncation would
 * never take effect.
 */
export const ComApoio = ({ children, apoio }: { children: ReactNode; apoio?: ReactNode }) => (
  <span className="block min-w-0">
    <span className="block truncate">{children}</span>
    {apoio && <span className="block truncate text-xs font-normal text-slate-600">{apoio}</span>}
  </span>
)

interface PropsDeQuem {
  nome: string
  apoio?: ReactNode
  /** Aonde leva o nome. */
  para?: string | null
  /**
   * Sits beside the name and does not shrink, so a long name is cut before this is.
   */
  children?: ReactNode
}

/**
 * A null, absent or empty para leaves the name as plain text.
 */
export const Quem = ({ nome, apoio, para, children }: PropsDeQuem) => (
  <span className="flex items-center gap-2">
    <Avatar nome={nome} tamanho={28} />
    <ComApoio apoio={apoio}>
      <span className="flex items-center gap-1">
        <span className="truncate font-medium">{para ? <LinkDeRota to={para}>{nome}</LinkDeRota> : nome}</span>
        <span className="shrink-0">{children}</span>
      </span>
    </ComApoio>
  </span>
)
