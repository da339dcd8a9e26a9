import { useState } from 'react'
import { type Periodo, somarMeses } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CamposDeDatas } from '../lotes/campos'
import {
  competenciaDaData,
  periodoDaCompetencia,
  rotuloDaCompetencia,
  rotuloDoFechamento,
  ULTIMO_DIA_DE_FECHAMENTO,
} from './periodo'

const FECHAMENTOS = Array.from({ length: ULTIMO_DIA_DE_FECHAMENTO }, (_, i) => i + 1)
const MESES_A_FRENTE = 2
const MESES_NA_LISTA = 15

/** A competência e o fechamento preenchem as datas, que ainda se podem mudar. */
export function CamposDoPeriodoDaFolha({ periodo, mudar }: { periodo: Periodo; mudar: (periodo: Periodo) => void }) {
  const [fechamento, setFechamento] = useState('1')
  const competencia = competenciaDaData(fechamento, periodo.ate)
  const dela = periodoDaCompetencia(competencia, fechamento)
  const meses = Array.from({ length: MESES_NA_LISTA }, (_, i) => somarMeses(hoje(), MESES_A_FRENTE - i).slice(0, 7))
  const ehACompetencia = dela?.de === periodo.de && dela.ate === periodo.ate && meses.includes(competencia)

  function escolher(mes: string, dia: string) {
    const { de, ate } = periodoDaCompetencia(mes, dia) ?? periodo
    setFechamento(dia)
    mudar({ de, ate })
  }
  return (
    <>
      <CampoForm label="Competência">
        <Selecao value={ehACompetencia ? competencia : ''} onChange={e => escolher(e.target.value, fechamento)}>
          {!ehACompetencia && <option value="">Outro período</option>}
          {meses.map(mes => (
            <option key={mes} value={mes}>
              {rotuloDaCompetencia(mes)}
            </option>
          ))}
        </Selecao>
      </CampoForm>
      <CampoForm label="Fechamento do ponto">
        <Selecao value={fechamento} onChange={e => escolher(competencia, e.target.value)}>
          {FECHAMENTOS.map(dia => (
            <option key={dia} value={dia}>
              {rotuloDoFechamento(dia)}
            </option>
          ))}
        </Selecao>
      </CampoForm>
      <CamposDeDatas periodo={periodo} mudar={mudar} />
    </>
  )
}
