/*
 * Shows a secret that has just been created, warns that it won't appear again, and offers to copy
 * it. The value belongs to the parent, which clears it in aoFechar.
 */
import type { ReactNode } from 'react'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { ditoAoAparecer } from '@/data/ui/avisos/Dito'
import { Botao } from '@/data/ui/pagina/Botao'
import { BotaoCopiar } from '@/data/ui/pagina/BotaoCopiar'

interface Props {
  titulo: string
  valor: string
  /** O que fazer se o perder. */
  sePerder: string
  aoFechar: () => void
  children?: ReactNode
}

/**
 * Title, warning and value sit inside the status region; children and buttons stay outside it, so
 * they aren't part of the announcement.
 */
export const SegredoMostradoUmaVez = ({ titulo, valor, sePerder, aoFechar, children }: Props) => (
  <Aviso>
    <div role="status">
      <div ref={ditoAoAparecer}>
        <p className="font-semibold">{titulo}</p>
        <p>
          Guarde agora em lugar seguro: <strong>não aparece de novo</strong>. {sePerder}
        </p>
        <code className="mt-2 block rounded-md border border-amber-300 bg-white p-2 font-mono text-sm break-all text-slate-900">
          {valor}
        </code>
      </div>
    </div>
    {children}
    <div className="mt-2 flex flex-wrap gap-2">
      <BotaoCopiar texto={valor} />
      <Botao variante="secundario" onClick={aoFechar}>
        Já guardei
      </Botao>
    </div>
  </Aviso>
)
