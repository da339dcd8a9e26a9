/*
 * Shows billing and profit for the last six months, the current one included, as a chart with a
 * sentence that reads it. The series is built from one reading of the whole span, then trimmed of
 * empty months.
 */
import { useMemo } from 'react'
import { somarMeses } from '@/data/calendario/dias'
import { useHoje } from '@/data/calendario/useHoje'
import { AguardarLeitura } from '@/data/ui/pagina/AguardarLeitura'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { useDadosDosEventos } from '../noite/useDadosDosEventos'
import { cortarMesesVazios, leituraDosMeses, serieMensal } from './bi'
import { Bloco } from './blocos'
import { GraficoDosMeses } from './GraficoDosMeses'
import { agoraDoPainel, periodoDoMes } from './periodo'

const MESES = 6

export function AoVivoPorMes() {
  const hoje = useHoje()
  // Steps back from the first of the month, a day every month has, so a 31st cannot spill over.
  // With today at 2025-03-20: 2025-03-01 minus five months gives 2024-10-01, six months counting
  // March.
  const de = `${somarMeses(`${hoje.slice(0, 7)}-01`, 1 - MESES).slice(0, 7)}-01`
  const { eventos, presencasIdx, leitura } = useDadosDosEventos({ de, ate: periodoDoMes(hoje).ate })
  const meses = useMemo(
    () => cortarMesesVazios(serieMensal(eventos, presencasIdx, hoje, agoraDoPainel(), MESES)),
    [eventos, presencasIdx, hoje],
  )
  // Trimming can leave nothing, so a finished reading may still end in the empty message.
  if (leitura.carregando || leitura.erro || !meses.length)
    return (
      <AguardarLeitura leitura={leitura} oQue="os eventos">
        <Vazio titulo="Nenhum evento nos últimos meses." />
      </AguardarLeitura>
    )
  return (
    <Bloco titulo="Faturamento e lucro por mês">
      <GraficoDosMeses meses={meses} />
      <p className="text-sm">{leituraDosMeses(meses)}</p>
    </Bloco>
  )
}
