/*
 * Shows the result of the sending preview as four folding cards, one per group, each with its
 * count and the names inside. Only the people about to receive need converting to a name first,
 * since the other groups already arrive in that form.
 */
import { juntarClasses } from '@/data/texto/basico'
import type { PessoaDoEspelho } from '../linhasDoEspelho'
import { type NomeNaPrevia, nomeNaPrevia, type PreviaDoEnvio } from './previaDoEnvio'

/**
 * The colour applies only when the count is above zero, so an empty group does not draw attention.
 * An empty list is hidden by its own class, which leaves no blank box when the card is opened.
 */
const Cartao = ({ titulo, pessoas, cor }: { titulo: string; pessoas: readonly NomeNaPrevia[]; cor?: string }) => (
  <details className="rounded-lg border border-slate-200 text-sm">
    <summary className="cursor-pointer rounded-lg px-3 py-2.5 hover:bg-slate-50">
      {titulo} <b className={juntarClasses('float-right tabular-nums', pessoas.length > 0 && cor)}>{pessoas.length}</b>
    </summary>
    <ul className="flex max-h-56 flex-col gap-1 overflow-y-auto border-t border-slate-200 p-3 empty:hidden">
      {pessoas.map(({ id, nome, motivo }) => (
        <li key={id}>
          {nome}
          {motivo && <span className="text-slate-600"> — {motivo}</span>}
        </li>
      ))}
    </ul>
  </details>
)

export const CartoesDaPrevia = ({ previa }: { previa: PreviaDoEnvio<PessoaDoEspelho> }) => (
  <div className="flex flex-col gap-2">
    <Cartao titulo="Vão receber agora" pessoas={previa.vao.map(nomeNaPrevia)} />
    <Cartao titulo="Já receberam nesta competência" pessoas={previa.jaReceberam} />
    <Cartao titulo="Sem como receber" pessoas={previa.semComo} cor="text-amber-700" />
    <Cartao titulo="Não elegíveis" pessoas={previa.naoElegiveis} cor="text-slate-500" />
  </div>
)
