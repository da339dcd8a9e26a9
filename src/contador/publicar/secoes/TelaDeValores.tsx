/*
 * Provides the frame shared by the value screens, and the cell that shows published and draft
 * values together. The frame takes the editing state from its caller, deals with loading and
 * errors, and only then shows the filters, the draft notice and the caller's content. The cell
 * tells the two kinds of value apart by their shape and gives each its own seal.
 */
import type { ReactNode } from 'react'
import { quantidadeComNome } from '@/data/calendario/textos'
import type { ValorDoContador } from '@/data/contador/valorDoContador'
import { ehHerdado } from '@/data/contador/vigencia'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { useArea } from '../../entrar/area'
import { BarraDeFiltros } from '../../pecas/BarraDeFiltros'
import type { DefinicaoDeFiltro } from '../../pecas/filtros'
import { SeloDaOrigem } from '../../pecas/SeloDaOrigem'
import { LinkDaArea, TelaDaCentral } from '../../pecas/TelaDaCentral'
import type { ItemDoLote } from '../../valores/tipos'
import { valorDoItem } from '../textosDoItem'
import type { EdicaoDeValores } from './useEdicaoDeValores'

interface Props {
  edicao: EdicaoDeValores
  ajuda: string
  definicoes?: DefinicaoDeFiltro[]
  mostrando: number
  total: number
  children: ReactNode
}

/**
 * The rest argument gathers mostrando and total, which go straight to the filter bar.
 */
export function TelaDeValores({ edicao, ajuda, definicoes = [], children, ...contagem }: Props) {
  const { rascunho, itens, erro, carregando } = edicao
  const publicar = (
    <LinkDaArea tela="publicacoes" filtro={{ lote: rascunho.id }}>
      Conferir e publicar
    </LinkDaArea>
  )
  // The content is mounted only after loading ends without error, so tables don't flash their
  // empty message meanwhile. The draft selector always comes after the screen's own filters.
  return (
    <TelaDaCentral tela={useArea().tela} ajuda={ajuda} erro={erro}>
      {carregando && <Esqueleto linhas={6} altura="h-10" />}
      {!carregando && !erro && (
        <>
          <BarraDeFiltros {...edicao.endereco} {...contagem} definicoes={[...definicoes, rascunho.escolha]} />
          {itens.length > 0 && (
            <Aviso gravidade="info" acoes={publicar}>
              O rascunho tem {quantidadeComNome(itens.length, 'informação', 'informações')}. Nada nele vale antes de ser
              publicado.
            </Aviso>
          )}
          {children}
        </>
      )}
    </TelaDaCentral>
  )
}

type Valor = ValorDoContador | ItemDoLote

/**
 * A published value has "seq" and a draft item doesn't; that property alone decides the seal. If
 * draft items gained it, they would be shown as published.
 */
const selo = (valor: Valor) =>
  'seq' in valor ? (
    <SeloDaOrigem tipo={ehHerdado(valor) ? 'herdado' : 'decisao'} dia={valor.publicadoEm} />
  ) : (
    <SeloDaOrigem tipo="rascunho" />
  )

/** Os publicados e os do rascunho numa célula só, cada um com o seu selo. */
export function ValoresNaCelula(props: { valores: Valor[]; apoio: (valor: Valor) => string; vazio: string }) {
  // An empty list gets the caller's text, since what absence means differs by screen.
  if (!props.valores.length) return <span className="whitespace-normal text-slate-500">{props.vazio}</span>
  return (
    <ul className="flex flex-col gap-1.5 whitespace-normal">
      {props.valores.map(valor => (
        <li key={valor.id}>
          <span className="font-medium text-slate-900">{valorDoItem(valor)}</span> {selo(valor)}
          <p className="text-xs text-slate-600">{props.apoio(valor)}</p>
        </li>
      ))}
    </ul>
  )
}
