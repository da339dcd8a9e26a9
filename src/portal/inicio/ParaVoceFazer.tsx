/*
 * Shows what waits for the person: the first item as a large card with its button, the others as
 * compact rows. The same component serves the home screen, cut to a few items, and the 'fazer'
 * screen, with the whole list; the current tela decides which. Card and rows share the helpers for
 * link, click and deadline, so an item behaves the same in either place. The order is the
 * caller's, and whatever comes first gets the card.
 */
import { ClipboardCheck, Clock, FileText, IdCard, type LucideIcon, MessageCircle, Package, PenLine } from 'lucide-react'
import { BotaoDoPortal, CartaoDoPortal, GrupoDeLinhas, SecaoDoPortal, SeloDoPortal } from '../moldura/blocos/kit'
import { LinhaDaLista } from '../moldura/blocos/listas'
import { usePortal } from '../moldura/contexto'
import { prazoEmPalavras } from '../moldura/datasEmPalavras'
import { destinoDaPendencia } from '../moldura/destinoDaPendencia'
import type { ItemParaFazer } from './pendencias'

/**
 * A tipo without an entry here falls back to IdCard where the icon is chosen, so a new kind of
 * item still renders.
 */
const ICONES: Readonly<Record<string, LucideIcon>> = {
  ASSINAR: PenLine,
  'PEDIDO-DEVOLVIDO': MessageCircle,
  ESPELHO: ClipboardCheck,
  CONTRACHEQUE: FileText,
  'PONTO-FALTA': Clock,
  'EPI-TROCAR': Package,
  'MATERIAL-CONFERIR': Package,
}

/**
 * The card counts towards this number: with 5 items the home screen shows one card, two rows and
 * 'Ver todas (5)'. With exactly 3 there is no button.
 */
const A_VISTA = 3

interface Props {
  itens: readonly ItemParaFazer[]
  /** Alguma parte não abriu: a lista pode não ser toda. */
  comFalha: boolean
  desligada: boolean
  abertos: ReadonlySet<string> | null
}

export function ParaVoceFazer({ itens, comFalha, desligada, abertos }: Props) {
  const { tela, hoje, ir, voltar } = usePortal()
  const todas = tela === 'fazer'
  const [primeiro, ...outros] = todas ? itens : itens.slice(0, A_VISTA)
  // An empty list leaves primeiro undefined. comFalha is looked at first, because an empty list
  // after a failed part doesn't prove that nothing is pending, and 'Tudo em dia.' could be untrue.
  if (!primeiro)
    return (
      <SecaoDoPortal titulo="Para você fazer">
        <CartaoDoPortal className="flex flex-col items-start gap-2 p-4">
          {comFalha ? (
            <p>Uma parte não abriu agora. Volte daqui a pouco para conferir.</p>
          ) : (
            <>
              <SeloDoPortal tom="certo">Tudo em dia.</SeloDoPortal>
              <p className="text-slate-600">
                {desligada ? 'Não falta nada da sua parte.' : 'Se precisar de algo, toque em “Pedir”.'}
              </p>
            </>
          )}
        </CartaoDoPortal>
      </SecaoDoPortal>
    )

  const link = ({ destino, acao }: ItemParaFazer) => (destino === 'externo' ? acao.link : undefined)
  // An item has either a link or a click, not both. An 'externo' item that came without a link
  // falls through to navigation inside the portal.
  const abrir = (item: ItemParaFazer) => (link(item) ? undefined : () => ir(destinoDaPendencia(item, abertos)))
  // A deadline of today is still 'atencao'; it turns 'grave' from the next day. Without a deadline
  // there is no seal.
  const prazo = (item: ItemParaFazer) =>
    item.prazo && (
      <SeloDoPortal tom={item.prazo < hoje ? 'grave' : 'atencao'}>{prazoEmPalavras(item.prazo, hoje)}</SeloDoPortal>
    )
  const Icone = ICONES[primeiro.tipo] ?? IdCard
  // The count in the title is the whole list, even when only some items are on view.
  return (
    <SecaoDoPortal titulo="Para você fazer" contagem={itens.length}>
      <CartaoDoPortal className="flex flex-col gap-3 p-4">
        <div className="flex gap-3">
          <Icone aria-hidden size={24} className="mt-0.5 shrink-0 text-marca-700" />
          <div className="flex min-w-0 flex-col items-start gap-1">
            <p className="text-lg leading-6 font-semibold text-pretty break-words text-slate-900">{primeiro.titulo}</p>
            <p className="text-slate-600">{primeiro.porque}</p>
            {prazo(primeiro)}
          </div>
        </div>
        <BotaoDoPortal href={link(primeiro)} aoClicar={abrir(primeiro)}>
          {primeiro.acao.rotulo}
        </BotaoDoPortal>
      </CartaoDoPortal>
      {outros.length > 0 && (
        <GrupoDeLinhas rotulo="Depois">
          {outros.map(item => {
            // The capital letter is required: JSX would take a lowercase name for an HTML tag.
            const IconeDele = ICONES[item.tipo] ?? IdCard
            return (
              <LinhaDaLista
                key={item.id}
                icone={<IconeDele />}
                titulo={item.titulo}
                apoio={item.porque}
                aoLado={prazo(item)}
                href={link(item)}
                aoClicar={abrir(item)}
              />
            )
          })}
        </GrupoDeLinhas>
      )}
      {itens.length > A_VISTA && (
        <BotaoDoPortal tipo="link" className="self-start" aoClicar={() => (todas ? voltar('') : ir('fazer'))}>
          {todas ? 'Mostrar menos' : `Ver todas (${itens.length})`}
        </BotaoDoPortal>
      )}
    </SecaoDoPortal>
  )
}
