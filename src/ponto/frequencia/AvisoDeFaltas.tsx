/*
 * Shows a notice about open absences in a period. AvisoDeFaltas chooses between a short positive
 * status, when there are no absences and nobody is left unassessed, and a fuller notice that lists
 * who was absent and who could not be assessed. The two lists stay separate because the second
 * does not say that the person was absent. The data arrives through props; the only state is
 * whether the long list of absent people is open.
 */
import { type ReactNode, useMemo, useState } from 'react'
import { diaEMes, quantidadeComNome } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { compararTexto, juntarClasses } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import type { Gravidade } from '@/data/ui/avisos/gravidade'
import { corDoPonto } from '@/data/ui/avisos/Selo'
import {
  DIAS_PARA_ATENCAO,
  DIAS_PARA_CRITICA,
  daMaisAntiga,
  type FaltaEmAberto,
  faltasPorPessoa,
  type PessoaNaoApurada,
  resumoDasFaltas,
  textoPorConfirmar,
  type UrgenciaDaFalta,
  urgenciaGeral,
} from './faltas'

/**
 * Limits the names shown in both lists, but only the list of absences can be opened to show the
 * rest.
 */
const A_VISTA = 6
const SEM_MOTIVO = 'o sistema não consegue apurar o mês desta pessoa'

/**
 * Ties each urgency to the gravity of the notice and the colour of the dot in one place; Record
 * demands an entry for each urgency.
 */
const ESTILOS: Readonly<Record<UrgenciaDaFalta, { gravidade: Gravidade; ponto: string }>> = {
  critica: { gravidade: 'impede', ponto: corDoPonto.grave },
  atencao: { gravidade: 'atencao', ponto: corDoPonto.atencao },
  recente: { gravidade: 'info', ponto: corDoPonto.neutro },
}

function QuemFaltou({ faltas }: { faltas: readonly FaltaEmAberto[] }) {
  const [todas, setTodas] = useState(false)
  // Grouping and sorting are kept until faltas is a different array, so opening the list does not
  // repeat them. A parent that builds a new array on each render loses that gain.
  const pessoas = useMemo(() => faltasPorPessoa(faltas).sort(daMaisAntiga), [faltas])
  // Zero or negative with up to 6 people, which hides the button. With 7 people it is 1 and the
  // button says 'ver a última'; with 9 it is 3 and says 'ver todas'.
  const guardadas = pessoas.length - A_VISTA
  return (
    <>
      <ul className="mt-1.5 flex flex-col gap-1">
        {(todas ? pessoas : pessoas.slice(0, A_VISTA)).map(pessoa => (
          <li key={pessoa.funcionarioId} className="flex items-baseline gap-2">
            <span
              aria-hidden
              className={juntarClasses('size-2 shrink-0 rounded-full', ESTILOS[pessoa.urgencia].ponto)}
            />
            <span className="min-w-0 tabular-nums">
              <b className="font-semibold">{pessoa.funcionarioNome}</b> · {pessoa.dias.map(diaEMes).join(' · ')}
              {pessoa.diasEmAberto >= DIAS_PARA_ATENCAO && (
                <span className="ml-2 whitespace-nowrap">
                  — {pessoa.diasEmAberto >= DIAS_PARA_CRITICA && 'em aberto '}há {pessoa.diasEmAberto} dias
                </span>
              )}
            </span>
          </li>
        ))}
      </ul>
      {guardadas > 0 && (
        <button
          type="button"
          aria-expanded={todas}
          onClick={() => setTodas(!todas)}
          className="alvo font-medium underline"
        >
          {todas ? 'mostrar menos' : `e mais ${guardadas} — ver ${guardadas === 1 ? 'a última' : 'todas'}`}
        </button>
      )}
    </>
  )
}

function NaoApurados({ pessoas }: { pessoas: readonly PessoaNaoApurada[] }) {
  // People without a reason share the SEM_MOTIVO text and so form one group; the largest groups
  // come first.
  const porMotivo = [...agruparPor(pessoas, ({ motivo }) => motivo || SEM_MOTIVO)].sort(
    ([, a], [, b]) => b.length - a.length,
  )
  return (
    <>
      <p>
        {quantidadeComNome(pessoas.length, 'pessoa', 'pessoas')} sem como apurar a frequência — o sistema{' '}
        <b className="font-semibold">não sabe</b> se faltou.
      </p>
      <ul className="mt-1.5 flex flex-col gap-1.5">
        {porMotivo.map(([motivo, dele]) => {
          // map makes a new array, so sorting it leaves the group untouched. With 8 names, 6 are
          // printed, followed by '…e mais 2'.
          const nomes = dele.map(({ funcionarioNome }) => funcionarioNome).sort(compararTexto)
          return (
            <li key={motivo}>
              <p>{motivo}</p>
              <p className="text-xs font-medium">
                {nomes.slice(0, A_VISTA).join(' · ')}
                {nomes.length > A_VISTA && ` …e mais ${nomes.length - A_VISTA}`}
              </p>
            </li>
          )
        })}
      </ul>
    </>
  )
}

interface PropsDoAviso {
  faltas: readonly FaltaEmAberto[]
  /**
   * Adds one line to whichever notice is shown; it changes neither the choice of notice nor its
   * gravity.
   */
  porConfirmar?: readonly FaltaEmAberto[]
  naoApurados?: readonly PessoaNaoApurada[]
  periodo: string
  /** O que as faltas causam nesta tela. */
  consequencia: string
  /**
   * Appears only in the fuller notice, below both lists.
   */
  ondeResolver?: ReactNode
  className?: string
}

export function AvisoDeFaltas({
  faltas,
  porConfirmar = [],
  naoApurados = [],
  periodo,
  consequencia,
  ondeResolver,
  className,
}: PropsDoAviso) {
  const temFaltas = faltas.length > 0
  const semSeSaber = porConfirmar.length > 0 && <p>{textoPorConfirmar(porConfirmar)}</p>
  // A person who could not be assessed is enough to block the positive notice, even with zero
  // absences, because it would otherwise suggest that nobody was absent.
  if (!temFaltas && !naoApurados.length)
    return (
      <Aviso gravidade="certo" papel="status" className={className}>
        {resumoDasFaltas(faltas)} ({periodo}){semSeSaber}
      </Aviso>
    )
  // urgenciaGeral is asked only when there are absences; with just unassessed people the gravity
  // is 'atencao'.
  return (
    <Aviso gravidade={temFaltas ? ESTILOS[urgenciaGeral(faltas)].gravidade : 'atencao'} className={className}>
      {temFaltas && (
        <>
          <p className="font-semibold">
            {resumoDasFaltas(faltas)} — {periodo}
          </p>
          <p>{consequencia}</p>
          <QuemFaltou faltas={faltas} />
        </>
      )}
      {semSeSaber}
      {temFaltas && naoApurados.length > 0 && <hr className="my-2.5 border-current/15" />}
      {naoApurados.length > 0 && <NaoApurados pessoas={naoApurados} />}
      {ondeResolver && <div className="mt-2">{ondeResolver}</div>}
    </Aviso>
  )
}
