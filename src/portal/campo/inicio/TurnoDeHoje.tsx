import { Link } from 'react-router'
import { somarDias } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { lotacaoEmVigor } from '@/escalas/jornada/lotacao'
import { useDiasDaEscala } from '@/escalas/valendo/useDiasDaEscala'
import { rotuloDoDia } from '../../escala/rotuloDoDia'
import { turnoDeAgora } from '../posicao/turnoDeAgora'

interface Props {
  ficha: string
  agora: number
  batePonto: boolean
}

/** O turno que está correndo, também o de ontem à noite; senão, o de hoje. */
export function TurnoDeHoje({ ficha, agora, batePonto }: Props) {
  const hoje = diaNoFuso(agora)
  const { dias, lotacoes } = useDiasDaEscala(ficha, somarDias(hoje, -1), 2)
  if (!dias) return null
  const dia = turnoDeAgora(dias, agora) ?? dias[1]!
  // Quem não tem posto, como o supervisor, não está de folga: só não tem escala.
  if (dia.tipo === 'folga' && !lotacoes.some(lotacaoEmVigor)) return null
  const { titulo, linha } = rotuloDoDia(dia)
  return (
    <section aria-label="Seu turno de hoje" className="cartao flex flex-col gap-3">
      <div>
        <h3 className="text-sm font-medium text-slate-600">Seu turno de hoje</h3>
        <p className="text-xl font-semibold text-slate-900">{titulo}</p>
        {linha && <p className="text-sm text-slate-600">{linha}</p>}
      </div>
      {batePonto && dia.tipo === 'trabalha' && (
        <Link
          to="/app/ponto-celular"
          className="flex min-h-12 items-center justify-center rounded-md bg-marca-600 px-4 font-semibold text-white"
        >
          Bater ponto
        </Link>
      )}
    </section>
  )
}
