/*
 * Lets the user set a period by month and closing day, or by editing the dates directly. Only the
 * closing day is state here; the month is worked out from the period's end date, so the parent's
 * period remains the single source.
 */
import { useState } from 'react'
import type { Periodo } from '@/data/calendario/dias'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CampoMes } from '@/data/ui/mes/CampoMes'
import { CamposDeDatas } from '../lotes/campos'
import { competenciaDaData, periodoDaCompetencia, rotuloDoFechamento, ULTIMO_DIA_DE_FECHAMENTO } from './periodo'

const FECHAMENTOS = Array.from({ length: ULTIMO_DIA_DE_FECHAMENTO }, (_, i) => i + 1)

/** A competência e o fechamento preenchem as datas, que ainda se podem mudar. */
export function CamposDoPeriodoDaFolha({ periodo, mudar }: { periodo: Periodo; mudar: (periodo: Periodo) => void }) {
  const [fechamento, setFechamento] = useState('1')
  const competencia = competenciaDaData(fechamento, periodo.ate)
  const dela = periodoDaCompetencia(competencia, fechamento)
  // Dates that do not span exactly one competência leave the month field empty. With closing day
  // 21, an end of 2024-03-20 gives 2024-03, which matches only if the start is 2024-02-21.
  const ehACompetencia = dela?.de === periodo.de && dela.ate === periodo.ate

  function escolher(mes: string, dia: string) {
    // A month or day that yields no period keeps the current dates.
    const { de, ate } = periodoDaCompetencia(mes, dia) ?? periodo
    setFechamento(dia)
    mudar({ de, ate })
  }
  return (
    <>
      <CampoForm label="Competência">
        <CampoMes
          vazio={ehACompetencia ? undefined : 'Outro período'}
          valor={ehACompetencia ? competencia : ''}
          aoMudar={mes => escolher(mes, fechamento)}
        />
      </CampoForm>
      <CampoForm label="Fechamento do ponto">
        <Selecao
          value={fechamento}
          aoEscolher={valor => escolher(competencia, valor)}
          opcoes={FECHAMENTOS.map(dia => ({ id: String(dia), nome: rotuloDoFechamento(dia) }))}
        />
      </CampoForm>
      <CamposDeDatas periodo={periodo} mudar={mudar} />
    </>
  )
}
