/*
 * Edits the company's effective ISS rates, one per month, as a map from month to percentage.
 * Existing months appear as removable chips, and a small form adds another. Each change hands a
 * whole new map to aoMudar and nothing is saved here, so the parent decides when it is stored.
 * Without aoMudar the list is read-only.
 */
import { useState } from 'react'
import { type Mes, mesAnterior } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { mesBr } from '@/data/calendario/textos'
import { percentualEmTexto } from '@/data/texto/numeros'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { SubsecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { CampoMes } from '@/data/ui/mes/CampoMes'
import { Botao } from '@/data/ui/pagina/Botao'
import { Ficha } from '../Ficha'
import { percentualDigitado } from '../percentualDigitado'

function NovoMes({ aoAcrescentar }: { aoAcrescentar: (mes: Mes, pct: number) => void }) {
  const [mes, setMes] = useState('')
  const [texto, setTexto] = useState('')
  // An empty field is accepted without an error, so the blank form does not open with a complaint.
  // "2,01" yields 2.01, while "0" and "5,0001" are refused.
  const { valor, erro } = percentualDigitado(texto, { max: 5, minExclusivo: true, aceitaVazio: true })
  function acrescentar() {
    // The assertion relies on the button being disabled while valor is null or no month is chosen;
    // another way of calling this must keep that check.
    aoAcrescentar(mes, valor!)
    setMes('')
    setTexto('')
  }
  return (
    <div className="mt-3 flex flex-wrap items-start gap-3">
      <CampoForm label="Mês" className="w-40">
        <CampoMes ate={mesAnterior(hoje().slice(0, 7), -2)} valor={mes} aoMudar={setMes} />
      </CampoForm>
      <CampoForm label="Alíquota efetiva do ISS (%)" error={erro} className="w-56">
        <CampoTexto inputMode="decimal" placeholder="ex.: 2,01" value={texto} aoMudar={setTexto} />
      </CampoForm>
      <Botao variante="secundario" className="sm:mt-6" disabled={!mes || valor === null} onClick={acrescentar}>
        Acrescentar
      </Botao>
      <p className="w-full text-xs text-slate-600">O mês acrescentado só vale depois de "Salvar dados fiscais".</p>
    </div>
  )
}

interface Props {
  /**
   * Values are percentages, not fractions: 2.01 means 2.01%.
   */
  porMes: Record<Mes, number>
  aoMudar?: (porMes: Record<Mes, number>) => void
}

export function IssDoSimplesPorMes({ porMes, aoMudar }: Props) {
  // Newest month first; plain text comparison is enough because the year leads and the month has
  // two digits, so 2026-01 comes before 2025-12.
  const meses = Object.entries(porMes).sort(([a], [b]) => b.localeCompare(a))
  // Removing a chip rebuilds the map without that month. Adding a month already listed replaces
  // its rate: with 2026-01 at 2, adding 2026-01 at 2.5 leaves a single entry of 2.5.
  return (
    <SubsecaoDoFormulario
      titulo="ISS retido pelo cliente — alíquota efetiva do ISS no Simples, por mês"
      descricao="O cliente retém o ISS pela alíquota efetiva do mês anterior ao serviço (até dezembro/2026) ou do próprio mês do serviço (a partir de janeiro/2027). O contador informa, pelo PGDAS-D."
    >
      <div className="flex flex-wrap gap-2 text-sm text-slate-600">
        {!meses.length && 'Nenhum mês informado — a nota que precisar da alíquota avisa ao emitir.'}
        {meses.map(([mes, pct]) => (
          <Ficha
            key={mes}
            tirar={`Tirar ${mesBr(mes)}`}
            aoTirar={aoMudar && (() => aoMudar(Object.fromEntries(meses.filter(([outro]) => outro !== mes))))}
          >
            {mesBr(mes)}: {percentualEmTexto(pct)}
          </Ficha>
        ))}
      </div>
      {aoMudar && <NovoMes aoAcrescentar={(mes, pct) => aoMudar({ ...porMes, [mes]: pct })} />}
    </SubsecaoDoFormulario>
  )
}
