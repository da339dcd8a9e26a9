/*
 * Lets a screen pick several people: the chosen ones show as chips that can be removed, and the
 * rest sit in a select that adds one at a time. It holds no state of its own. Each change builds a
 * new array and hands it to `aoMudar`, so the screen only changes once the caller passes the new
 * `escolhidas` back.
 */
import { X } from 'lucide-react'
import { compararTexto } from '../../texto/basico'
import { Selecao } from '../formulario/Selecao'
import { BotaoIcone } from '../pagina/Botao'

interface Pessoa {
  uid: string
  nome: string
}

interface Props {
  pessoas: readonly Pessoa[]
  escolhidas: readonly Pessoa[]
  aoMudar: (escolhidas: Pessoa[]) => void
  /** O que vale quando ninguém é escolhido. */
  vazio: string
}

/**
 * `||` and not `??`, so an empty name also falls back to the uid and no chip or option is left
 * blank.
 */
const nomeDe = ({ uid, nome }: Pessoa): string => nome || uid

export function SeletorDePessoas({ pessoas, escolhidas, aoMudar, vazio }: Props) {
  // People are matched by uid, not by object, so a chosen person that came from another read still
  // leaves the list. Sorting works on a new array and the caller's `pessoas` keeps its order.
  const outras = pessoas
    .filter(({ uid }) => !escolhidas.some(escolhida => escolhida.uid === uid))
    .toSorted((a, b) => compararTexto(nomeDe(a), nomeDe(b)))
  return (
    <div className="flex flex-col gap-2">
      {escolhidas.length ? (
        <ul className="flex flex-wrap gap-1.5">
          {escolhidas.map(pessoa => (
            <li key={pessoa.uid} className="flex items-center rounded-full bg-slate-100 pl-3 text-sm">
              {nomeDe(pessoa)}
              <BotaoIcone
                title={`Tirar ${nomeDe(pessoa)}`}
                onClick={() => aoMudar(escolhidas.filter(({ uid }) => uid !== pessoa.uid))}
              >
                <X aria-hidden size={14} />
              </BotaoIcone>
            </li>
          ))}
        </ul>
      ) : (
        <p className="text-sm text-slate-600">{vazio}</p>
      )}
      {outras.length > 0 && (
        <Selecao
          aria-label="Acrescentar pessoa"
          value=""
          vazio="Acrescentar pessoa…"
          opcoes={outras.map(pessoa => ({ id: pessoa.uid, nome: nomeDe(pessoa) }))}
          aoEscolher={uid => {
            // A uid that is not among the people on offer changes nothing, so nobody can be added
            // twice from here.
            const escolhida = outras.find(pessoa => pessoa.uid === uid)
            if (escolhida) aoMudar([...escolhidas, escolhida])
          }}
        />
      )}
    </div>
  )
}
