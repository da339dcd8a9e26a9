/*
 * Shows the alerts, folding similar ones into an expandable line. The list is first grouped by
 * juntarIguais; a titled group becomes a collapsible block and an untitled one a single alert.
 * Each alert then picks its own form: a button that selects a person, a link to the screen for its
 * subject, or plain text when neither applies.
 */
import { CarFront, ChevronRight, ClipboardCheck, Footprints, type LucideIcon, Route, UserRound } from 'lucide-react'
import { useMemo } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { useAuth } from '@/sessao/contexto'
import { podeAbrir } from '@/sessao/permissoes/decidir'
import { type AssuntoDaAtencao, type GrupoDeAtencao, type ItemDeAtencao, juntarIguais } from './atencao'

/** Onde se resolve cada assunto; o de uma pessoa, aqui mesmo. */
const ASSUNTOS: Record<AssuntoDaAtencao, { Icone: LucideIcon; tela?: string }> = {
  ronda: { Icone: Footprints, tela: 'rondas' },
  rota: { Icone: Route, tela: 'visitas' },
  veiculo: { Icone: CarFront, tela: 'frota' },
  checklist: { Icone: ClipboardCheck, tela: 'tarefas' },
  pessoa: { Icone: UserRound },
}

/**
 * Shared by the button, the link, the plain paragraph and the group summary, so the rows line up
 * whichever form they take.
 */
const LINHA = 'flex w-full items-start gap-2.5 px-3 py-2.5 text-left text-sm leading-5'

interface Props {
  itens: readonly ItemDeAtencao[]
  aoEscolher: (uid: string) => void
}

/**
 * The content is built once and wrapped in one of three elements. Colour alone does not carry
 * severity: a grave item also gets a prefix for screen readers.
 */
function Alerta({ item, aoEscolher }: { item: ItemDeAtencao } & Pick<Props, 'aoEscolher'>) {
  const { role, permissoes, isSuperAdmin } = useAuth()
  const { assunto, texto, grave, uid } = item
  const { Icone, tela } = ASSUNTOS[assunto]
  const conteudo = (
    <>
      <Icone
        aria-hidden
        size={16}
        className={juntarClasses('mt-0.5 shrink-0', grave ? 'text-red-700' : 'text-amber-700')}
      />
      <span className="min-w-0 break-words text-slate-700">
        {grave && <span className="sr-only">Grave: </span>}
        {texto}
      </span>
    </>
  )
  // A uid takes precedence over the subject's screen. A 'ronda' alert that carries a uid therefore
  // selects that person instead of linking to 'rondas'.
  if (uid)
    return (
      <button type="button" className={juntarClasses(LINHA, 'hover:bg-slate-50')} onClick={() => aoEscolher(uid)}>
        {conteudo}
      </button>
    )
  // `tela` is tested first because 'pessoa' has none. Someone who may not open the screen still
  // reads the alert, but as text without a link or hover effect.
  return tela && podeAbrir(role, tela, permissoes, isSuperAdmin) ? (
    <LinkDeRota to={`/app/${tela}`} className={juntarClasses(LINHA, 'hover:bg-slate-50')}>
      {conteudo}
    </LinkDeRota>
  ) : (
    <p className={LINHA}>{conteudo}</p>
  )
}

/** Os alertas iguais ficam atrás de uma linha, com quantos são. */
function Iguais({ titulo, itens, aoEscolher }: GrupoDeAtencao & Pick<Props, 'aoEscolher'>) {
  // The first item lends its icon and colour to the whole group, so a group must never arrive
  // empty.
  const { assunto, grave } = itens[0]!
  const { Icone } = ASSUNTOS[assunto]
  return (
    <details className="group/iguais">
      <summary className={juntarClasses(LINHA, 'cursor-pointer list-none hover:bg-slate-50')}>
        <Icone
          aria-hidden
          size={16}
          className={juntarClasses('mt-0.5 shrink-0', grave ? 'text-red-700' : 'text-amber-700')}
        />
        <span className="min-w-0 flex-1 font-medium text-slate-900">{titulo}</span>
        <ChevronRight
          aria-hidden
          size={16}
          className="mt-0.5 shrink-0 text-slate-500 transition-transform group-open/iguais:rotate-90"
        />
      </summary>
      <div className="divide-y divide-slate-100 border-t border-slate-100 pl-4">
        {itens.map(item => (
          <Alerta key={item.texto} item={item} aoEscolher={aoEscolher} />
        ))}
      </div>
    </details>
  )
}

export function ListaDeAtencao({ itens, aoEscolher }: Props) {
  // Grouping runs before the empty check because a hook cannot sit after a conditional return.
  const grupos = useMemo(() => juntarIguais(itens), [itens])
  if (!itens.length)
    return <Vazio titulo="Nada pede atenção agora." dica="Rondas, rotas, vistorias, checklists e celulares em dia." />
  // A group is identified by its title, or by its first alert's text when it has none, so these
  // must differ between groups. An untitled group draws only its first item; one holding several
  // alerts needs a title or the rest would not appear.
  return (
    <ListaLonga
      itens={grupos}
      idDe={({ titulo, itens }) => titulo ?? itens[0]!.texto}
      alturaDoItem={64}
      className="divide-y divide-slate-100 border-b border-slate-100"
    >
      {grupo =>
        grupo.titulo ? (
          <Iguais {...grupo} aoEscolher={aoEscolher} />
        ) : (
          <Alerta item={grupo.itens[0]!} aoEscolher={aoEscolher} />
        )
      }
    </ListaLonga>
  )
}
