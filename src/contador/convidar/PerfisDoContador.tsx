/*
 * Describes the accountant profiles, with what each one can and cannot do, from a shared table of
 * texts. The same descriptions are drawn either as a read-only card or as a group of radio
 * buttons, depending on whether a choice callback is given. The chosen profile is held by the
 * parent.
 */
import { Check, X } from 'lucide-react'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import type { PerfilDoContador } from '@/sessao/permissoes/ator'
import { PERFIS } from './perfis'

/**
 * The type does not force this list to be complete: a profile added to it would not appear on
 * screen until it is placed here too.
 */
const NA_ORDEM: readonly PerfilDoContador[] = ['responsavel', 'assistente']
const MOLDURA = 'flex items-start gap-2.5 rounded-lg border border-slate-200 px-3 py-2.5 text-sm'

/**
 * The icons are hidden from screen readers, so the heading above the list is what tells them
 * whether the items are allowed. The item text is the key and must not repeat within a list.
 */
function Lista({ pode, itens }: { pode: boolean; itens: string[] }) {
  const Marca = pode ? Check : X
  return (
    <>
      <p className="mt-2 text-xs font-semibold text-slate-700">{pode ? 'Pode' : 'Não pode'}</p>
      <ul className="text-xs text-slate-600">
        {itens.map(item => (
          <li key={item} className="flex gap-1.5 py-0.5">
            <Marca aria-hidden size={14} className={`shrink-0 ${pode ? 'text-emerald-600' : 'text-slate-400'}`} />
            {item}
          </li>
        ))}
      </ul>
    </>
  )
}

const Descricao = ({ perfil }: { perfil: PerfilDoContador }) => (
  <div>
    <p className="font-medium text-slate-900">{PERFIS[perfil].nome}</p>
    <p className="text-slate-600">{PERFIS[perfil].resumo}</p>
    <Lista pode itens={PERFIS[perfil].pode} />
    <Lista pode={false} itens={PERFIS[perfil].naoPode} />
  </div>
)

/**
 * Without aoEscolher the component only informs, and escolhido has no effect.
 */
interface Props {
  escolhido?: PerfilDoContador
  aoEscolher?: (perfil: PerfilDoContador) => void
}

export function PerfisDoContador({ escolhido, aoEscolher }: Props) {
  if (!aoEscolher)
    return (
      <Cartao>
        <CartaoTitulo>O que cada perfil pode fazer</CartaoTitulo>
        <div className="grid gap-2 sm:grid-cols-2">
          {NA_ORDEM.map(perfil => (
            <div key={perfil} className={MOLDURA}>
              <Descricao perfil={perfil} />
            </div>
          ))}
        </div>
      </Cartao>
    )
  // The label wraps the whole card, so a click anywhere on it selects the profile. The aria-label
  // keeps the radio's spoken name to the profile's name instead of the full description, and the
  // shared input name makes the options exclude each other.
  return (
    <div role="radiogroup" aria-label="Perfil" className="grid gap-2 sm:grid-cols-2">
      {NA_ORDEM.map(perfil => (
        <label
          key={perfil}
          className={`${MOLDURA} cursor-pointer has-checked:border-marca-600 has-checked:bg-marca-50`}
        >
          <input
            type="radio"
            name="perfil-do-contador"
            aria-label={PERFIS[perfil].nome}
            checked={perfil === escolhido}
            onChange={() => aoEscolher(perfil)}
            className="mt-0.5 size-4 shrink-0 accent-marca-600"
          />
          <Descricao perfil={perfil} />
        </label>
      ))}
    </div>
  )
}
