/*
 * Charts revenue and profit for the latest months, the current one included, with a sentence that
 * reads them; empty months are trimmed before drawing.
 */
import { useMemo } from 'react'
import { somarMeses } from '@/data/calendario/dias'
import { hoje as diaDeHoje } from '@/data/calendario/fuso'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { useDadosDosEventos } from '@/eventos/noite/useDadosDosEventos'
import { cortarMesesVazios, leituraDosMeses, serieMensal } from './bi'
import { Bloco } from './blocos'
import { GraficoDosMeses } from './GraficoDosMeses'
import { agoraDoPainel, periodoDoMes } from './periodo'

const MESES = 6

export function AoVivoPorMes() {
  const hoje = diaDeHoje()
  // Goes back MESES - 1 months, since the current month counts as one of the six. With today at
  // 2024-03-15, it starts from 2024-03-01, goes back five months and gives 2023-10-01.
  const de = `${somarMeses(`${hoje.slice(0, 7)}-01`, 1 - MESES).slice(0, 7)}-01`
  const { eventos, presencasIdx, carregando } = useDadosDosEventos({ de, ate: periodoDoMes(hoje).ate })
  const meses = useMemo(
    () => cortarMesesVazios(serieMensal(eventos, presencasIdx, hoje, agoraDoPainel(), MESES)),
    [eventos, presencasIdx, hoje],
  )
  if (carregando) return <Esqueleto linhas={3} altura="h-20" />
  if (!meses.length) return <Vazio titulo="Nenhum evento nos últimos meses." />
  return (
    <Bloco titulo="Faturamento e lucro por mês">
      <GraficoDosMeses meses={meses} />
      <p className="text-sm">{leituraDosMeses(meses)}</p>
    </Bloco>
  )
}
