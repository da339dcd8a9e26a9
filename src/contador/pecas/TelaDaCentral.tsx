/*
 * Gives the area's screens a common frame and supplies the links and the empty state used inside
 * it. The screen's key selects title, phrase and legal basis from the catalogue, while the caller
 * supplies actions, help and content. The organisation, the company and the reread function come
 * from useArea, so TelaDaCentral and LinkDaArea must be rendered where that hook works.
 */
import { CircleDashed, CircleHelp } from 'lucide-react'
import type { ReactNode } from 'react'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { type ChaveDaTela, catalogoDasTelas, enderecoDaTela, type TelaDoCatalogo } from '../catalogo'
import { useArea } from '../entrar/area'
import { TextoComSiglas } from './BalaoDaSigla'

interface Props {
  tela: ChaveDaTela
  acoes?: ReactNode
  ajuda?: ReactNode
  /** A leitura que falhou: "Tentar de novo" relê todas as da tela. */
  erro?: string | null
  children?: ReactNode
}

/**
 * Opens in a new tab; noopener and noreferrer keep the opened page from reaching this window and
 * from receiving the referring address.
 */
export const LinkDaFonte = ({ url, children }: { url: string; children: ReactNode }) => (
  <a href={url} target="_blank" rel="noopener noreferrer" className="text-marca-700 underline">
    {children}
  </a>
)

export function TelaDaCentral({ tela, acoes, ajuda, erro, children }: Props) {
  // The TelaDoCatalogo annotation gives all entries one shape, so baseLegal can be read and tested
  // whichever screen is chosen.
  const { titulo, frase, baseLegal }: TelaDoCatalogo = catalogoDasTelas[tela]
  const { reler } = useArea()
  // An error is shown above the content, not in place of it, so children that are already there
  // stay visible. Help given as a string has its terms marked with balloons; any other node is
  // rendered as it comes.
  return (
    <>
      <TituloDaPagina titulo={titulo} subtitulo={<TextoComSiglas texto={frase} />} acoes={acoes} />
      {baseLegal && (
        <p className="text-xs text-slate-600">
          Base legal: <LinkDaFonte url={baseLegal.url}>{baseLegal.texto}</LinkDaFonte>
        </p>
      )}
      {erro && <ErroComTentar mensagem={erro} aoTentar={reler} />}
      <div className="flex gap-4 max-2xl:flex-col 2xl:items-start">
        <div className="flex min-w-0 flex-1 flex-col gap-4">{children}</div>
        {ajuda && (
          <aside aria-label="Ajuda desta tela" className="rounded-lg bg-slate-100 p-4 text-sm text-slate-700 2xl:w-72">
            <h3 className="mb-1 flex items-center gap-1.5 font-semibold text-slate-900">
              <CircleHelp aria-hidden size={16} /> Como usar
            </h3>
            {typeof ajuda === 'string' ? <TextoComSiglas texto={ajuda} /> : ajuda}
          </aside>
        )}
      </div>
    </>
  )
}

export const VazioDaCentral = (props: { titulo: string; children?: ReactNode; acao?: ReactNode }) => (
  <div className="rounded-lg border border-dashed border-slate-300">
    <Vazio icone={<CircleDashed />} titulo={props.titulo} dica={props.children} acao={props.acao} />
  </div>
)

/** Outra tela da área, na mesma empresa. */
export function LinkDaArea(props: { tela: ChaveDaTela; filtro?: Record<string, string>; children: ReactNode }) {
  // `filtro` is spread after the current company, so a filter with its own `empresa` takes
  // precedence over it.
  const { empresaId } = useArea()
  return (
    <LinkDeRota to={enderecoDaTela(props.tela, { empresa: empresaId, ...props.filtro })}>{props.children}</LinkDeRota>
  )
}
