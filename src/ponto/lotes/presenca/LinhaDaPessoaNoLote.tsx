/*
 * Draws one person's row in the batch list, with a checkbox, the expected hours, the total to
 * write and, when opened, a button for each day. The row keeps just its open state; marks,
 * contract hours and absences belong to the parent, which receives each click through a callback
 * and sends back an updated person. Using the contract's hours also brings up a rest check on the
 * lotação as it would become.
 */
import { ChevronDown } from 'lucide-react'
import { useState } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { diaBr, duracaoEmHoras } from '@/data/calendario/textos'
import { juntarClasses, pluralizar } from '@/data/texto/basico'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { LinhaDoDia } from '@/data/ui/graficos/LinhaDoDia'
import { CaixaDaLinha } from '@/data/ui/listas/CaixaDaLinha'
import { DiaNoBotao } from '@/data/ui/mes/DiaNoBotao'
import { Avatar } from '@/data/ui/pagina/Avatar'
import { AvisoDescansoDaLotacao } from '@/escalas/conferir/AvisoDescansoDaLotacao'
import { minutosDoHorario } from '@/escalas/jornada/escala'
import { horarioQueCompletaALotacao } from '@/escalas/jornada/horarioDoPosto'
import type { CadastroDoPonto } from '../grupo'
import { emDias } from '../resumoDoLote'
import { diasAGravar, type PessoaEscolhida, temOQueGravar } from './gravarPresenca'
import { contarSituacoes, type SituacaoNoLote, TEXTO_DA_SITUACAO } from './previaDoLote'

/**
 * The row passes these on whole to its two inner components, so a new property reaches them
 * without further wiring.
 */
interface Props {
  pessoa: PessoaEscolhida
  cadastro: CadastroDoPonto
  escolhida: boolean
  podeLancarFalta: boolean
  podeEditar: boolean
  alternarPessoa: () => void
  alternarHorario: () => void
  alternarFalta: (dia: Dia) => void
}

/**
 * Leaves out 'entra' and joins the rest: 20 days of 'entra' and 8 of another situation give '8'
 * followed by that situation's text. When nothing else was counted the result is an empty string,
 * which callers use to hide their sentence.
 */
export const textoDasOutrasSituacoes = (contagem: Partial<Record<SituacaoNoLote, number>>): string =>
  Object.entries(contagem)
    .filter(([situacao]) => situacao !== 'entra')
    .map(([situacao, quantos]) => `${quantos} ${TEXTO_DA_SITUACAO[situacao as SituacaoNoLote]}`)
    .join(' · ')

function DiasDaPessoa({ pessoa: { dias, faltas, horario }, podeLancarFalta, alternarFalta }: Props) {
  const outras = textoDasOutrasSituacoes(contarSituacoes(dias))
  return (
    <div className="flex flex-col gap-2 pt-2 text-xs text-slate-600">
      <div className="flex flex-wrap gap-1">
        {dias.map(({ data, situacao }) => {
          // Takes precedence over the situation in both the title and the colour, so a marked day
          // turns red although it is still 'entra'.
          const falta = faltas.includes(data)
          // Days outside the batch stay disabled, so an absence can't be marked over a day off or
          // one already settled. Without the right to launch absences, every day is read-only.
          const clicavel = situacao === 'entra' && podeLancarFalta
          const titulo = `${diaBr(data)}: ${falta ? 'FALTA (marcada agora)' : TEXTO_DA_SITUACAO[situacao]}${clicavel ? ' — toque para marcar/desmarcar falta' : ''}`
          const cor = situacao === 'entra' ? 'bg-emerald-100 text-emerald-900' : 'bg-slate-100 text-slate-500'
          return (
            <button
              key={data}
              type="button"
              title={titulo}
              disabled={!clicavel}
              onClick={() => alternarFalta(data)}
              className={`size-8 rounded font-medium tabular-nums max-sm:size-10 ${falta ? 'bg-red-600 text-white' : cor}`}
            >
              <DiaNoBotao dia={data} />
            </button>
          )
        })}
      </div>
      {outras && <p>Fora do lote: {outras}.</p>}
      {horario.alternativas.length > 0 && (
        <p>
          O contrato tem {horario.alternativas.join(' e ')} para esta função: escolha o horário na lotação (Escalas &
          Turnos ou a ficha).
        </p>
      )}
    </div>
  )
}

/**
 * Shows the rest warning for a lotação that isn't stored yet. The contract's hours are spread
 * after the lotação's own fields and so replace them in a copy, leaving the registered one
 * untouched.
 */
function DescansoComOHorario({ pessoa: { funcionarioId, escalaId, horario }, cadastro: { escalas, postos } }: Props) {
  const dela = escalas.filter(lotacao => lotacao.funcionarioId === funcionarioId)
  // Taken from dela itself, so comparing by reference is enough to leave it out of the other
  // lotações. If escalaId matches none, it is undefined and all of them count as others.
  const lotacao = dela.find(({ id }) => id === escalaId)
  return (
    <AvisoDescansoDaLotacao
      funcionarioId={funcionarioId}
      lotacao={lotacao && { ...lotacao, ...horarioQueCompletaALotacao(horario) }}
      outrasLotacoes={dela.filter(outra => outra !== lotacao)}
      nomeDoPosto={postoId => postos.find(({ id }) => id === postoId)?.nome}
      deISO={hoje()}
    />
  )
}

/**
 * The contract hours option appears when the contract can complete the lotação and at least one
 * day enters, and changing it requires podeEditar. The checkbox on the left depends on
 * temOQueGravar instead, so a person with nothing to write can still be opened and inspected.
 */
export function LinhaDaPessoaNoLote(props: Props) {
  const { pessoa, escolhida, podeEditar, alternarPessoa, alternarHorario } = props
  const { nome, horario, entra, faltas, minutosQueEntram, usarHorario } = pessoa
  // The day buttons are created only while the row is open, which keeps a long list of closed rows
  // light.
  const [aberta, setAberta] = useState(false)
  // If either end of the shift is null the bar isn't drawn, as it needs both. The test is against
  // null and not falsiness because a shift starting at midnight has 0 minutes.
  const inicioMin = minutosDoHorario(horario.horaEntrada)
  const fimMin = minutosDoHorario(horario.horaSaida)
  // Also scales the hours shown: with 9600 minutes over 20 entering days and 18 to write, 9600 *
  // 18 / 20 gives 8640 minutes, or 144 hours. This is an average, so with days of unequal length
  // it is an approximation. Testing entra first avoids a division by zero.
  const dias = diasAGravar(pessoa)
  return (
    <div className="border-b border-slate-100 py-2">
      <div className="flex items-center gap-3">
        <CaixaDaLinha
          rotulo={`Incluir ${nome}`}
          checked={escolhida}
          disabled={!temOQueGravar(pessoa)}
          aoMudar={alternarPessoa}
        />
        <button
          type="button"
          aria-expanded={aberta}
          onClick={() => setAberta(!aberta)}
          className="flex min-w-0 flex-1 items-center gap-3 text-left text-sm"
        >
          <span className="max-sm:hidden">
            <Avatar nome={nome} />
          </span>
          <span className="min-w-0 flex-1">
            <span className="block truncate font-medium text-slate-900">{nome}</span>
            <span className="block text-xs text-slate-600">
              {horario.texto ? <b className="font-semibold">{horario.texto}</b> : 'sem horário'} · {horario.rotulo}
            </span>
          </span>
          {inicioMin !== null && fimMin !== null && (
            <span aria-hidden title={`Turno previsto: ${horario.texto}`} className="w-48 max-lg:hidden">
              <LinhaDoDia previsto={{ inicioMin, fimMin }} />
            </span>
          )}
          <span className="shrink-0 text-right tabular-nums sm:w-32">
            <span className="block font-medium">{dias ? emDias(dias) : 'nada a gravar'}</span>
            <span className="block text-xs text-slate-600">
              {entra > 0 && duracaoEmHoras(Math.round((minutosQueEntram * dias) / entra))}
              {faltas.length > 0 && ` · ${pluralizar(faltas.length, 'falta', 'faltas')}`}
            </span>
          </span>
          <ChevronDown aria-hidden size={16} className={juntarClasses('shrink-0', aberta && 'rotate-180')} />
        </button>
      </div>
      <div className="pl-7">
        {horarioQueCompletaALotacao(horario) && entra > 0 && (
          <LinhaDeMarcar checked={usarHorario} disabled={!podeEditar} aoMudar={alternarHorario}>
            Usar o horário do contrato na lotação ({horario.texto})
          </LinhaDeMarcar>
        )}
        {usarHorario && <DescansoComOHorario {...props} />}
        {!horario.texto && horario.aviso && <p className="text-xs text-amber-800">{horario.aviso}.</p>}
        {aberta && <DiasDaPessoa {...props} />}
      </div>
    </div>
  )
}
