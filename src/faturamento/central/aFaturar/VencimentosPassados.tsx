/*
 * Lists the lines whose due date has already passed and lets the user give them another, all at
 * once through the checkbox or one by one in the date fields. It keeps no state: the chosen dates
 * live with the parent in a map by item key, and having an entry there is what marks a line as
 * changed.
 */
import { type Dia, diasEntre, somarDias } from '@/data/calendario/dias'
import { diaBr, mesBr } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import type { ItemAFaturar } from '../../emitir/tipos'
import { PRAZO_SEM_COMBINADO_DIAS } from '../../medir/faturaDaMedicao'
import type { LinhaDoPlano } from '../planoDeEmissao'
import type { Central } from '../useCentral'

export type Vencimentos = ReadonlyMap<string, Dia>

type ItemQueVence = Pick<
  ItemAFaturar,
  'chave' | 'clienteId' | 'competencia' | 'dataPrevista' | 'dataVencimento' | 'jaPaga'
>

/** Os dias que o contrato dá ao cliente, contados de hoje. */
function comOPrazoDoContrato({ dataPrevista, dataVencimento }: ItemQueVence, hoje: Dia): Dia {
  // A forecast on day 5 with a due date on day 20 gives 15, so the new date is today plus 15 days.
  // Equal, inverted or uncountable dates give no positive term and fall back to the default one.
  const prazo = diasEntre(dataPrevista, dataVencimento) ?? 0
  return somarDias(hoje, prazo > 0 ? prazo : PRAZO_SEM_COMBINADO_DIAS)
}

interface Props {
  /**
   * The triage flag and the explanatory text are optional, so a caller that has no triage can pass
   * plain lines.
   */
  linhas: readonly (Pick<LinhaDoPlano, 'emitivel'> &
    Partial<Pick<LinhaDoPlano, 'emTriagem' | 'oQueFaz'>> & { item: ItemQueVence })[]
  vencimentos: Vencimentos
  /**
   * Receives a new map on each change and the current one is left untouched, so a React state
   * setter sees a different object.
   */
  aoMudar: (vencimentos: Vencimentos) => void
  central: Pick<Central, 'hoje'> & { nomes: Pick<Central['nomes'], 'cliente'> }
}

/** O mês faturado tarde nasceria vencido: o cliente leria o atraso, e a cobrança automática começaria no dia seguinte. */
export function VencimentosPassados({ linhas, vencimentos, aoMudar, central: { hoje, nomes } }: Props) {
  // A line that already has a chosen date stays listed through the first test; its new date is no
  // longer in the past, and without that test its date field would vanish once filled. The second
  // test takes lines that can be issued or are in triage, unpaid and due before today. Due today
  // is not past.
  const passados = linhas.filter(
    ({ item, emitivel, emTriagem }) =>
      vencimentos.has(item.chave) ||
      ((emitivel || emTriagem) && !item.jaPaga && !!item.dataVencimento && item.dataVencimento < hoje),
  )
  if (!passados.length) return null
  // Called on ticking, when none of the listed lines has a chosen date yet, so the terms are
  // counted from the original due dates. Unticking sends an empty map, which also drops dates
  // picked by hand.
  const daHoje = () => new Map(passados.map(({ item }) => [item.chave, comOPrazoDoContrato(item, hoje)]))
  return (
    <Aviso>
      <p className="font-semibold">
        {pluralizar(passados.length, 'fatura já nasce vencida', 'faturas já nascem vencidas')}
      </p>
      <LinhaDeMarcar
        checked={passados.some(({ item }) => vencimentos.has(item.chave))}
        aoMudar={outro => aoMudar(outro ? daHoje() : new Map())}
        detalhe="O prazo do contrato, contado de hoje. Sem isto, fica o dia combinado."
      >
        Dar outro vencimento
      </LinhaDeMarcar>
      <ul className="mt-1 flex flex-col gap-2">
        {passados.map(({ item, emitivel, oQueFaz }) => {
          const nome = `${nomes.cliente(item.clienteId) ?? 'Sem cliente'} · ${mesBr(item.competencia)}`
          // Undefined means the agreed date stands: the row then says when it fell due, and
          // otherwise shows the date field.
          const escolhido = vencimentos.get(item.chave)
          return (
            <li key={item.chave} className="flex flex-wrap items-center justify-between gap-x-4 gap-y-1">
              <span className="min-w-0">
                {nome}
                {escolhido === undefined && ` · venceu em ${diaBr(item.dataVencimento)}`}
              </span>
              {escolhido !== undefined && (
                <CampoData
                  className="w-40"
                  aria-label={`Vencimento de ${nome}`}
                  min={hoje}
                  value={escolhido}
                  aoCompletar={dia => aoMudar(new Map(vencimentos).set(item.chave, dia))}
                />
              )}
              {!emitivel && <span className="w-full">{oQueFaz}</span>}
            </li>
          )
        })}
      </ul>
    </Aviso>
  )
}
