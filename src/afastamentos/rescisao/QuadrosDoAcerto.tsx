/*
 * Shows the notices that stand between a leaving date and a settlement. One component turns the
 * guarantees already worked out for the person into notices, and into a lock when the union
 * agreement protects the job on that date. The other tells that the payroll of the leaving month
 * is already closed and asks for a tick that it was checked. Neither computes a guarantee or keeps
 * state: values come in as props, and the tick goes back through a callback.
 */
import { mesBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { QuadroDaTrava } from '@/data/ui/avisos/QuadroDaTrava'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import type { Acerto } from './apurarAcerto'
import { type GarantiasDeQuemSai, TRAVA_DA_GARANTIA } from './garantiasDeQuemSai'

/**
 * Steps given to the lock as the ways out: check the clause, move the date past the guarantee, or
 * ask an administrator to release the case with a reason.
 */
const PASSOS = [
  'Confira a cláusula da convenção (Sindicatos e Convenções → a convenção → a versão → Estabilidades)',
  'Se a dispensa pode esperar, mude a data da saída para depois da garantia',
  'ou decida com o jurídico como tratar o período e peça ao administrador para liberar este caso aqui, com o motivo',
]

/**
 * The legal guarantee, the pregnancy without a date and the INSS leave are plain notices. Only
 * `motivos` from the agreement brings up the lock with its releases; rules in `aConferir` are
 * shown as doubts and lock nothing here. Both may appear together, and the wrapper is left out
 * when there is neither.
 */
export function QuadrosDasGarantias({ legal, gestanteSemData, daConvencao, noInss }: GarantiasDeQuemSai) {
  const { alvo, motivos, aConferir, liberacoes } = daConvencao
  return (
    <>
      {legal.temEstabilidade && (
        <Aviso gravidade="impede">
          <p className="font-medium">{legal.frase}</p>
          {legal.estabilidades.map(({ aviso, base }) => (
            <p key={aviso} className="mt-1 text-xs">
              {aviso} {base}
            </p>
          ))}
        </Aviso>
      )}
      {gestanteSemData && <Aviso>{gestanteSemData}</Aviso>}
      {noInss && (
        <Aviso>No último dia a pessoa está afastada pelo INSS, com o contrato suspenso: confira com o jurídico.</Aviso>
      )}
      {(motivos || aConferir.length > 0) && (
        <div data-garantia-da-convencao className="flex flex-col gap-2">
          {motivos && (
            <QuadroDaTrava
              alvo={alvo}
              liberacoes={liberacoes}
              trava={TRAVA_DA_GARANTIA}
              porque={`A convenção da pessoa garante o emprego na data da saída — ${motivos}. Dispensar sem justa causa nesse período costuma levar à reintegração ou à indenização do período garantido`}
              passos={PASSOS}
            />
          )}
          {aConferir.map(({ regraId, titulo, porque }) => (
            <div key={regraId} data-garantia-a-conferir>
              <Aviso>
                <b>{titulo}</b> — a conferir. {porque}.
              </Aviso>
            </div>
          ))}
        </div>
      )}
    </>
  )
}

interface PropsDoMesFechado {
  fechado: NonNullable<Acerto['fechado']>
  /**
   * The caller owns the tick, so it must pass the new value back for the box to change.
   */
  conferiu: boolean
  aoConferir: (conferiu: boolean) => void
}

export function QuadroDoMesFechado({ fechado, conferiu, aoConferir }: PropsDoMesFechado) {
  const valores: [string, number][] = [
    ['salário', fechado.salarioCentavos],
    ['hora extra', fechado.horaExtraCentavos],
    ['adicional noturno', fechado.noturnoCentavos],
    ['salário-família', fechado.salarioFamiliaCentavos],
    ['faltas descontadas', fechado.faltasCentavos],
    ['vale descontado', fechado.valeCentavos],
    ['desconto do mês anterior', fechado.adiadoCentavos],
  ]
  // A zero amount yields an empty list, which `flatMap` drops. With 220000 cents of salary and 0
  // of overtime only the salary is named; with all seven at zero the text falls back to 'sem
  // valores'.
  const pagos = valores.flatMap(([rotulo, centavos]) => (centavos ? `${rotulo} ${formatarCentavos(centavos)}` : []))
  return (
    <Aviso>
      A folha de {mesBr(fechado.competencia)} foi fechada com esta pessoa ({pagos.join(', ') || 'sem valores'}). O termo
      não paga esse mês de novo. Se pagou dias depois da saída, reabra-a na folha depois de confirmar, para corrigir o
      INSS e o FGTS.
      <LinhaDeMarcar checked={conferiu} aoMudar={aoConferir}>
        Conferi a folha fechada do mês da saída
      </LinhaDeMarcar>
    </Aviso>
  )
}
