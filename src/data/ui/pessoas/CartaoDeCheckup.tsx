/*
 * Shows a score as a ring beside the list of what is still pending, where each item is a link to
 * the screen that settles it. Score and items arrive ready and are not checked against each other,
 * so the caller must keep them in step. With no items the ring and title stay, the text says "nada
 * pendente", and both the list and rodape are left out.
 */
import { ChevronRight } from 'lucide-react'
import type { ReactNode } from 'react'
import { juntarClasses, pluralizar } from '../../texto/basico'
import { corDoPonto } from '../avisos/Selo'
import { AnelDeNota } from '../graficos/aneis'
import { LinkDeRota } from '../pagina/LinkDeRota'

export interface ItemDoCheckup {
  /**
   * React key of the row, so it must be unique within itens.
   */
  chave: string
  texto: string
  /** O que fazer, numa linha curta. */
  acao?: string
  /** A chave da tela em que se resolve. */
  destino: string
  /**
   * Free text: only "alto" and "medio" have a colour of their own.
   */
  gravidade?: string
}

export interface ResultadoDoCheckup {
  itens: readonly ItemDoCheckup[]
  /** De 0 a 100. */
  nota: number
}

/**
 * Any other gravidade, or none, misses this table and falls back to the neutral dot. The dot is
 * hidden from screen readers, so whatever must be heard belongs in texto or acao.
 */
const PONTO: Record<string, string> = { alto: corDoPonto.grave, medio: corDoPonto.atencao }

interface PropsDoCheckup {
  titulo: ReactNode
  resultado: ResultadoDoCheckup
  rodape?: ReactNode
  className?: string
}

export const CartaoDeCheckup = ({ titulo, resultado: { itens, nota }, rodape, className }: PropsDoCheckup) => (
  <div className={juntarClasses('cartao flex flex-wrap items-start gap-x-5 gap-y-3', className)}>
    <AnelDeNota nota={nota} rotulo="nota do checkup" tamanho={92} />
    <div className="min-w-0 flex-1 basis-64">
      <h3 className="text-sm font-semibold">{titulo}</h3>
      <p className="text-sm text-slate-600 tabular-nums">
        {itens.length === 0 ? 'nada pendente' : pluralizar(itens.length, 'pendência', 'pendências')}
        {itens.length > 0 && rodape && <> · {rodape}</>}
      </p>
      {itens.length > 0 && (
        <ul className="-mx-2 mt-2">
          {itens.map(({ chave, texto, acao, destino, gravidade = '' }) => (
            <li key={chave}>
              <LinkDeRota
                to={`/app/${destino}`}
                className="alvo flex items-center gap-2.5 rounded-md px-2 py-1.5 hover:bg-slate-50"
              >
                <span
                  aria-hidden
                  className={juntarClasses('size-2 shrink-0 rounded-full', PONTO[gravidade] ?? corDoPonto.neutro)}
                />
                <span className="min-w-0 flex-1">
                  <span className="block text-sm font-semibold">{texto}</span>
                  {acao && <span className="block text-xs text-slate-600">{acao}</span>}
                </span>
                <ChevronRight aria-hidden size={16} className="shrink-0 text-slate-400" />
              </LinkDeRota>
            </li>
          ))}
        </ul>
      )}
    </div>
  </div>
)
