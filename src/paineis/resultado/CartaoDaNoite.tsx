/*
 * Renders one event night as a list item with a button header and an expandable body. The figures
 * come ready in `noite.numeros`, and the card formats them, asking `pctDaReceita` and
 * `custoDaNoite` for the two derived ones. It holds no state: the parent passes `aberta` and
 * receives the click through `aoApertar`, so opening and closing is decided outside.
 */
import { diaEMes } from '@/data/calendario/textos'
import { juntarClasses, pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Valores } from '@/data/ui/pagina/Valores'
import { pctDaReceita } from '@/eventos/resumo/margensPorCasa'
import { custoDaNoite, type NoiteDoPeriodo } from '@/eventos/resumo/papelDoPeriodo'

interface Props {
  noite: NoiteDoPeriodo
  /**
   * Controls both `aria-expanded` and whether the body is mounted; while it is false the details
   * are not in the DOM at all.
   */
  aberta: boolean
  aoApertar: () => void
}

export function CartaoDaNoite({ noite, aberta, aoApertar }: Props) {
  const { evento, numeros } = noite
  // `receita` and `margem` are in centavos and feed both the header and the body, so the two
  // places agree without a second calculation.
  const { ps, receita, margem, porFuncao, vagas, foraDaEscala } = numeros
  // Turned into pairs so the list can be mapped and its emptiness tested; an empty `porFuncao`
  // gives `[]`, which shows the no check-in sentence instead of rows.
  const funcoes = Object.entries(porFuncao)
  // A margin of exactly 0 takes the green class, since red needs a value below zero. The subtitle
  // drops empty parts before joining, so a night without a name leaves no doubled separator. The
  // warning mounts when there are unfilled vacancies or people outside the schedule, and each
  // sentence in it has its own test.
  return (
    <li className="cartao p-0">
      <button
        type="button"
        aria-expanded={aberta}
        onClick={aoApertar}
        className="flex w-full items-center justify-between gap-4 px-4 py-3 text-left text-sm"
      >
        <span className="min-w-0">
          <span className="block truncate font-medium text-slate-900">{evento.localNome}</span>
          <span className="block text-xs text-slate-600">
            {[diaEMes(evento.data), evento.nome, pluralizar(ps.length, 'pessoa', 'pessoas')]
              .filter(Boolean)
              .join(' · ')}
          </span>
        </span>
        <span className="text-right whitespace-nowrap tabular-nums">
          <span className={juntarClasses('block font-medium', margem < 0 ? 'text-red-700' : 'text-emerald-700')}>
            {formatarCentavos(margem)}
          </span>
          <span className="block text-xs text-slate-600">lucro {pctDaReceita(margem, receita)}%</span>
        </span>
      </button>
      {aberta && (
        <div className="flex flex-col gap-3 border-t border-slate-100 px-4 py-3 text-sm">
          <Valores
            linhas={[
              ['Cobrado da casa', formatarCentavos(receita)],
              ['Gastei (diárias, refeição, comissão, material)', `− ${formatarCentavos(custoDaNoite(numeros))}`],
              ['Lucro', formatarCentavos(margem), true],
            ]}
          />
          <div>
            <h4 className="font-medium text-slate-900">A equipe da noite</h4>
            {!funcoes.length && <p className="text-slate-600">Ninguém bateu check-in nesta noite.</p>}
            <ul className="divide-y divide-slate-100">
              {funcoes.map(([funcao, { qtd, custo, fat }]) => (
                <li key={funcao} className="flex flex-wrap justify-between gap-x-4 py-1">
                  <span>
                    {qtd} {funcao}
                  </span>
                  <span className="text-slate-600 tabular-nums">
                    custou {formatarCentavos(custo)} · {formatarCentavos(fat)}
                  </span>
                </li>
              ))}
            </ul>
          </div>
          {(vagas.vazias > 0 || foraDaEscala.length > 0) && (
            <Aviso gravidade="atencao">
              {vagas.vazias > 0 &&
                `${vagas.vazias} vaga(s) não preenchida(s) — ${formatarCentavos(vagas.receitaPerdida)} que a casa não foi cobrada. `}
              {foraDaEscala.length > 0 && `${foraDaEscala.length} pessoa(s) entraram fora da escala.`}
            </Aviso>
          )}
        </div>
      )}
    </li>
  )
}
