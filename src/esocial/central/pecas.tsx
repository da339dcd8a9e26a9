/*
 * Holds the small visual pieces for showing events, steps, notices and action cards, along with
 * the paging of long lists. ListaDeEventos takes its visible rows and its closing button from
 * useAosPoucos and draws a SeloDoEvento in each row. The pieces make no reads or writes of their
 * own; content and actions arrive as props, and the only state is how many rows are in view.
 */
import { type ReactNode, useState } from 'react'
import { type AmbienteDoEsocial, nomeDoAmbiente } from '@/cadastro/esocial/ambiente'
import { juntarClasses } from '@/data/texto/basico'
import { corDoPonto, Selo } from '@/data/ui/avisos/Selo'
import { Botao } from '@/data/ui/pagina/Botao'
import type { EventoEsocial } from '../tipos'
import { rotuloDoEvento, situacoesDoEvento } from '../vocabulario'
import { textoDaSituacao } from './frases'

/**
 * The optional chaining covers a situacao absent from situacoesDoEvento: the badge then gets no
 * tom instead of breaking the list.
 */
export const SeloDoEvento = ({ evento }: { evento: Pick<EventoEsocial, 'situacao'> }) => (
  <Selo tom={situacoesDoEvento[evento.situacao]?.tom}>{textoDaSituacao(evento)}</Selo>
)

const TOM_DO_AMBIENTE = { falso: 'info', restrita: 'atencao', producao: 'ok', desligado: 'neutro' } as const

/**
 * The default applies only when ambiente is undefined, so a caller may pass an optional value
 * straight through.
 */
export const SeloDoAmbiente = ({ ambiente = 'desligado' }: { ambiente?: AmbienteDoEsocial }) => (
  <Selo tom={TOM_DO_AMBIENTE[ambiente]} semPonto>
    {nomeDoAmbiente(ambiente)}
  </Selo>
)

/**
 * extra and prazo are drawn inside the row's button, so a click on them opens the event and they
 * should not hold controls of their own. acao is drawn beside the button and can hold one.
 */
interface PropsDaLista {
  eventos: readonly EventoEsocial[]
  aoAbrir: (evento: EventoEsocial) => void
  extra?: (evento: EventoEsocial) => ReactNode
  prazo?: (evento: EventoEsocial) => ReactNode
  acao?: (evento: EventoEsocial) => ReactNode
}

const POR_VEZ = 30

/** Uma lista que pode ter milhares de linhas: as primeiras, e no fim dela o botão que traz outras. */
export function useAosPoucos<T>(lista: readonly T[]) {
  // The limit belongs to the component instance and does not return to 30 when the list changes,
  // so a new filter keeps the amount already opened.
  const [quantos, setQuantos] = useState(POR_VEZ)
  // Each click multiplies the limit by four: 30, 120, 480. With 100 items the button first offers
  // 70 more; after one click the limit is 120, all 100 show and this becomes false, which React
  // draws as nothing. It is an li, so it must be placed inside a list.
  const mostrarMais = lista.length > quantos && (
    <li className="pt-2">
      <Botao variante="escritorio" onClick={() => setQuantos(quantos * 4)}>
        Mostrar mais ({lista.length - quantos})
      </Botao>
    </li>
  )
  return { aVista: lista.slice(0, quantos), mostrarMais }
}

export function ListaDeEventos({ eventos, aoAbrir, extra, prazo, acao }: PropsDaLista) {
  const { aVista, mostrarMais } = useAosPoucos(eventos)
  return (
    <ul className="divide-y divide-slate-100">
      {aVista.map(evento => (
        <li key={evento.id} className="flex items-center gap-3">
          <button
            type="button"
            onClick={() => aoAbrir(evento)}
            className="flex min-w-0 flex-1 flex-col items-start gap-0.5 rounded py-2 text-left text-sm hover:bg-slate-50"
          >
            <span className="flex w-full flex-wrap items-center gap-x-2">
              <span className="font-medium text-slate-900">{evento.rotulo || '—'}</span>
              <span className="mr-auto text-slate-600">{rotuloDoEvento(evento.codigo)}</span>
              <SeloDoEvento evento={evento} />
            </span>
            {extra && <span className="text-xs text-slate-600">{extra(evento)}</span>}
            {prazo?.(evento)}
          </button>
          {acao?.(evento)}
        </li>
      ))}
      {mostrarMais}
    </ul>
  )
}

/**
 * The keys define the values LinhaDePasso accepts as tom, because its props derive the type from
 * this object.
 */
const COR_DO_PASSO = {
  ok: 'bg-emerald-100 text-emerald-700',
  agir: 'bg-indigo-100 text-indigo-700',
  decidir: 'bg-amber-100 text-amber-800',
  neutro: 'bg-slate-100 text-slate-600',
}

interface PropsDoPasso {
  icone: ReactNode
  tom: keyof typeof COR_DO_PASSO
  titulo: ReactNode
  children?: ReactNode
  acao?: ReactNode
}

/**
 * The icon is hidden from screen readers, so titulo has to carry the meaning by itself. The
 * children sit in a div and may include block elements.
 */
export const LinhaDePasso = ({ icone, tom, titulo, children, acao }: PropsDoPasso) => (
  <div className="flex flex-wrap items-center gap-3 py-2.5 text-sm">
    <span
      aria-hidden
      className={juntarClasses('grid size-8 shrink-0 place-items-center rounded-md', COR_DO_PASSO[tom])}
    >
      {icone}
    </span>
    <div className="min-w-40 flex-1">
      <p className="font-medium text-slate-900">{titulo}</p>
      {children && <div className="break-words text-slate-600">{children}</div>}
    </div>
    {acao}
  </div>
)

interface PropsDoAviso {
  gravidade?: 'atencao' | 'neutro'
  titulo: string
  detalhe: ReactNode
  acoes?: ReactNode
  marca: string
}

/**
 * The attribute name is built from marca, so 'prazo' yields data-aviso-prazo; marca must be valid
 * inside an attribute name. A full stop is added after titulo, which should come without one, and
 * detalhe sits in a paragraph, so it should be inline content.
 */
export const LinhaDeAviso = ({ gravidade = 'neutro', titulo, detalhe, acoes, marca }: PropsDoAviso) => (
  <div {...{ [`data-aviso-${marca}`]: '' }} className="flex flex-wrap items-baseline gap-x-3 gap-y-1 text-sm">
    <span aria-hidden className={juntarClasses('size-2 shrink-0 rounded-full', corDoPonto[gravidade])} />
    <p className="min-w-48 flex-1 text-slate-700">
      <b className="font-semibold text-slate-900">{titulo}</b>. {detalhe}
    </p>
    {acoes}
  </div>
)

interface PropsDoCartao {
  icone: ReactNode
  titulo: ReactNode
  texto: ReactNode
  botao: ReactNode
}

/**
 * The text takes the spare height, which keeps the buttons at the bottom when neighbouring cards
 * are stretched to the same height.
 */
export const CartaoDeAcao = ({ icone, titulo, texto, botao }: PropsDoCartao) => (
  <div className="flex flex-col items-start gap-2 rounded-lg border border-slate-200 p-3 text-sm">
    <h4 className="flex items-center gap-2 font-semibold text-slate-900">
      {icone}
      {titulo}
    </h4>
    <p className="flex-1 text-slate-600">{texto}</p>
    {botao}
  </div>
)
