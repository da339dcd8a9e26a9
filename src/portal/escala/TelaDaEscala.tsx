/*
 * The schedule screen holds two pieces of state, the month shown and the day chosen, and fetches
 * the schedule for that month. Changing month goes through "mudar", which moves both together;
 * choosing a day changes only the second.
 */
import { useState } from 'react'
import { type Mes, mesAnterior, proximaCompetencia } from '@/data/calendario/dias'
import { CabecalhoDaTela } from '../moldura/blocos/cabecalhos'
import { EstadoDaParte, VazioDoPortal } from '../moldura/blocos/estados'
import { usePortal } from '../moldura/contexto'
import { usePortalMeu } from '../moldura/usePortalMeu'
import { MudarDeMes } from '../ponto/MudarDeMes'
import { CalendarioDaEscala, DiaEscolhido } from './CalendarioDaEscala'

export function TelaDaEscala() {
  const { hoje } = usePortal()
  // Cuts the year and month out of the date: "2026-12-07" gives "2026-12".
  const atual = hoje.slice(0, 7)
  const [mes, setMes] = useState(atual)
  const [escolhido, setEscolhido] = useState(hoje)
  const estado = usePortalMeu('escala', mes)
  // The choice has to move with the month, or it would point to a day absent from the new list and
  // no card would show. With today at 2026-12-07, going to January picks 2027-01-01, and coming
  // back picks the 7th again.
  const mudar = (novo: Mes) => {
    setMes(novo)
    setEscolhido(novo === atual ? hoje : `${novo}-01`)
  }
  return (
    <>
      <CabecalhoDaTela titulo="Minha escala" voltarPara="" />
      <MudarDeMes
        mes={mes}
        mudar={mudar}
        de={mesAnterior(atual, 2)}
        ate={proximaCompetencia(proximaCompetencia(atual))}
      />
      <EstadoDaParte estado={estado} oQue="a escala" linhas={5}>
        {({ dias }) => {
          const dia = dias.find(um => um.dia === escolhido)
          // A month made only of days off counts as empty; a single holiday, vacation day or
          // absence is enough to show the calendar.
          return dias.some(({ tipo }) => tipo !== 'folga') ? (
            <div className="flex flex-col gap-4 lg:grid lg:grid-cols-2 lg:items-start">
              <CalendarioDaEscala mes={mes} dias={dias} escolhido={escolhido} escolher={setEscolhido} hoje={hoje} />
              <div role="status">{dia && <DiaEscolhido dia={dia} hoje={hoje} />}</div>
            </div>
          ) : (
            <VazioDoPortal titulo="Nenhum turno neste mês" texto="Se você esperava um, fale com a sua supervisão." />
          )
        }}
      </EstadoDaParte>
    </>
  )
}
