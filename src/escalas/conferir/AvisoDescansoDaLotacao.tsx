/*
 * Warns, while a person's assignment is still being edited in the form, about rests under 11 hours
 * that it would create in the coming days. The outer component drops incomplete input and holds a
 * retry counter; the inner one reads the person's shifts, joins them with the assignments and
 * hands both to descansosCurtos. Nothing is saved here. An empty result renders nothing, while a
 * failed read is shown as an error, so silence is not mistaken for a good result.
 */
import { Moon } from 'lucide-react'
import { useState } from 'react'
import { type Dia, ehDiaIso, somarDias } from '@/data/calendario/dias'
import { useCollection } from '@/data/leituras/ganchos'
import { juntarClasses } from '@/data/texto/basico'
import { estiloDoAviso } from '@/data/ui/avisos/Aviso'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { descansosCurtos } from './conflitoDaNoite'
import { daPessoa, entreOsDias } from './historicoDaEscala'
import type { LotacaoConferida, NomeDoPosto } from './periodosDeTrabalho'

/**
 * How many short rests are listed before the rest become a count: 7 found gives five lines and "e
 * mais 2."
 */
const A_VISTA = 5

interface Props {
  funcionarioId: string | null | undefined
  /** Como está no formulário. */
  lotacao: LotacaoConferida | null | undefined
  outrasLotacoes: readonly LotacaoConferida[]
  nomeDoPosto: NomeDoPosto
  deISO: Dia
  dias?: number
}

type PropsDaLeitura = Props & { funcionarioId: string; lotacao: LotacaoConferida; aoTentar: () => void }

function Descansos({
  funcionarioId,
  lotacao,
  outrasLotacoes,
  nomeDoPosto,
  deISO,
  dias = 14,
  aoTentar,
}: PropsDaLeitura) {
  // The first day counts, hence the minus one: 14 days from 2027-01-04 end on 2027-01-17. The
  // reading below asks from 01-03 to 01-18, one day more on each side, because a rest at the edge
  // depends on the neighbouring day's shift.
  const ateISO = somarDias(deISO, dias - 1)
  const { data, carregando, erro } = useCollection(
    'turnos',
    daPessoa(funcionarioId),
    ...entreOsDias(somarDias(deISO, -1), somarDias(ateISO, 1)),
  )
  if (erro)
    return (
      <ErroComTentar
        mensagem={`Não consegui conferir o descanso entre jornadas desta pessoa (${erro.message || 'erro ao ler os turnos'}).`}
        aoTentar={aoTentar}
      />
    )
  if (carregando) return <p className="text-xs text-slate-600">Conferindo o descanso entre jornadas…</p>

  // The form's assignment goes in as active whatever status it carries, so the warning answers for
  // the moment it is in force.
  const escalas = [...outrasLotacoes, { ...lotacao, status: 'Ativo' as const }]
  // Shifts of another origin are left out; the regular work enters through the assignments in
  // escalas.
  const turnos = data.filter(({ origem }) => origem === 'avulso')
  const curtos = descansosCurtos({ deISO, ateISO, escalas, turnos, nomeDoPosto })
  if (!curtos.length) return null
  return (
    <div className={juntarClasses('rounded-md border px-3 py-2.5 text-sm leading-5', estiloDoAviso.cor.atencao)}>
      <p className="flex items-start gap-2 font-medium">
        <Moon aria-hidden size={15} className={juntarClasses('shrink-0', estiloDoAviso.marca)} />
        Menos de 11h de descanso nos próximos {dias} dias, com esta lotação
      </p>
      <ul className="my-1.5 list-disc pl-6">
        {curtos.slice(0, A_VISTA).map(({ texto }) => (
          <li key={texto}>{texto}</li>
        ))}
        {curtos.length > A_VISTA && <li className="list-none">e mais {curtos.length - A_VISTA}.</li>}
      </ul>
      <p className="text-xs leading-4">
        O art. 66 pede 11h entre jornadas; o que faltar é pago como extra. Ajuste a cobertura na Agenda da Escala se não
        for o combinado.
      </p>
    </div>
  )
}

export function AvisoDescansoDaLotacao({ funcionarioId, lotacao, ...resto }: Props) {
  // Used as the key of Descansos: a new number remounts it, and the reading starts again from its
  // initial state.
  const [tentativa, setTentativa] = useState(0)
  // The inner component calculates dates and opens a reading straight away, so it must not mount
  // without a person, an assignment and a valid day.
  if (!funcionarioId || !lotacao || !ehDiaIso(resto.deISO)) return null
  const aoTentar = () => setTentativa(tentativa + 1)
  return <Descansos key={tentativa} funcionarioId={funcionarioId} lotacao={lotacao} aoTentar={aoTentar} {...resto} />
}
