import { CarFront, ClipboardCheck, Footprints, type LucideIcon, Route, UserRound } from 'lucide-react'
import { juntarClasses } from '@/data/texto/basico'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { useAuth } from '@/sessao/contexto'
import { podeAbrir } from '@/sessao/permissoes/decidir'
import type { AssuntoDaAtencao, ItemDeAtencao } from './atencao'

/** Onde se resolve cada assunto; o de uma pessoa, aqui mesmo. */
const ASSUNTOS: Record<AssuntoDaAtencao, { Icone: LucideIcon; tela?: string }> = {
  ronda: { Icone: Footprints, tela: 'rondas' },
  rota: { Icone: Route, tela: 'visitas' },
  veiculo: { Icone: CarFront, tela: 'frota' },
  checklist: { Icone: ClipboardCheck, tela: 'tarefas' },
  pessoa: { Icone: UserRound },
}

const LINHA = 'flex w-full items-start gap-2.5 px-3 py-2.5 text-left text-sm leading-5'

interface Props {
  itens: readonly ItemDeAtencao[]
  aoEscolher: (uid: string) => void
}

export function ListaDeAtencao({ itens, aoEscolher }: Props) {
  const { role, permissoes, isSuperAdmin } = useAuth()
  if (!itens.length)
    return <Vazio titulo="Nada pede atenção agora." dica="Rondas, rotas, vistorias, checklists e celulares em dia." />
  return (
    <ListaLonga
      itens={itens}
      idDe={({ texto }) => texto}
      alturaDoItem={64}
      className="divide-y divide-slate-100 border-b border-slate-100"
    >
      {({ assunto, texto, grave, uid }) => {
        const { Icone, tela } = ASSUNTOS[assunto]
        const conteudo = (
          <>
            <Icone
              aria-hidden
              size={16}
              className={juntarClasses('mt-0.5 shrink-0', grave ? 'text-red-700' : 'text-amber-700')}
            />
            <span className={juntarClasses('min-w-0 break-words', grave ? 'text-red-900' : 'text-slate-700')}>
              {grave && <span className="sr-only">Grave: </span>}
              {texto}
            </span>
          </>
        )
        if (uid)
          return (
            <button type="button" className={juntarClasses(LINHA, 'hover:bg-slate-50')} onClick={() => aoEscolher(uid)}>
              {conteudo}
            </button>
          )
        return tela && podeAbrir(role, tela, permissoes, isSuperAdmin) ? (
          <LinkDeRota to={`/app/${tela}`} className={juntarClasses(LINHA, 'hover:bg-slate-50')}>
            {conteudo}
          </LinkDeRota>
        ) : (
          <p className={LINHA}>{conteudo}</p>
        )
      }}
    </ListaLonga>
  )
}
