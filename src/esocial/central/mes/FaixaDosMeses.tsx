import { useEffect, useRef, useState } from 'react'
import { somarMeses } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { competenciaPorExtenso, MESES_CURTOS } from '@/data/calendario/textos'
import { juntarClasses } from '@/data/texto/basico'
import { Painel } from '@/data/ui/pagina/Pagina'
import { type EstadoDoMes, mesesPorEmpresa } from '../../mes/estadoDoMes'
import type { PropsDaAba } from '../useCentral'
import { ESTADOS_DO_MES } from './estados'
import { JanelaDoMes } from './JanelaDoMes'
import { useRegistrosDosMeses } from './useRegistrosDosMeses'

const MESES_NA_FAIXA = 12

interface PropsDaCelula {
  empresa: string
  mes: EstadoDoMes
  atual: boolean
  escolhida: boolean
  aoClicar: () => void
}

function CelulaDoMes({ empresa, mes, atual, escolhida, aoClicar }: PropsDaCelula) {
  const { competencia, estado, motivos, recusados, divergencias, movimento } = mes
  const [{ rotulo, cor }, nome] = [ESTADOS_DO_MES[estado], competenciaPorExtenso(competencia)]
  return (
    <td className="px-1 pt-1 text-center align-top">
      <button
        type="button"
        aria-label={`${empresa}, ${nome}: ${rotulo}. ${motivos.join('; ')}`}
        title={[`${nome} — ${rotulo}`, ...motivos].join('\n')}
        onClick={aoClicar}
        className={juntarClasses(
          'block h-7 w-full min-w-11 rounded border text-xs font-semibold text-white tabular-nums',
          cor,
          atual && estado === 'vazio' && 'border-dashed',
          escolhida && 'ring-2 ring-marca-600 ring-offset-1',
        )}
      >
        {recusados || (divergencias ? '≠' : '')}
      </button>
      <span
        title={movimento?.selo}
        className={juntarClasses('text-[11px] whitespace-nowrap text-indigo-700', !movimento && 'invisible')}
      >
        {movimento?.seloCurto ?? '·'}
      </span>
    </td>
  )
}

export function FaixaDosMeses({ central }: PropsDaAba) {
  const { empresas, ambienteDe, abertosDeTodas, escolher } = central
  const [detalhe, setDetalhe] = useState(false)
  const rolagem = useRef<HTMLDivElement>(null)
  // No celular só cabem alguns meses: à vista ficam os últimos.
  useEffect(() => rolagem.current?.scrollTo?.({ left: rolagem.current.scrollWidth }), [])
  const meses = Array.from({ length: MESES_NA_FAIXA }, (_, i) => somarMeses(hoje(), i + 1 - MESES_NA_FAIXA).slice(0, 7))
  const { data: registros } = useRegistrosDosMeses(meses)
  const faixa = mesesPorEmpresa({
    empresas,
    registros,
    meses,
    abertos: abertosDeTodas,
    ambienteDe: id => (ambienteDe(id) === 'desligado' ? null : ambienteDe(id)),
  })
  return (
    <Painel>
      <div ref={rolagem} className="overflow-x-auto py-2 pr-2">
        <table aria-label="Os meses no governo" className="w-full text-xs">
          <thead>
            <tr className="text-slate-600">
              <th className="sticky left-0 bg-white px-3 text-left font-medium">Empresa</th>
              {meses.map(mes => (
                <th key={mes} className="font-medium">
                  {MESES_CURTOS[Number(mes.slice(5)) - 1]}/{mes.slice(2, 4)}
                </th>
              ))}
            </tr>
          </thead>
          <tbody>
            {empresas.map(({ id, nome, apelido, nomeFantasia }) => (
              <tr key={id}>
                <th
                  scope="row"
                  title={nome}
                  className="sticky left-0 w-32 max-w-32 truncate bg-white px-3 pt-2.5 text-left align-top font-medium text-slate-900"
                >
                  {apelido || nomeFantasia || nome}
                </th>
                {faixa.get(id)?.map(mes => (
                  <CelulaDoMes
                    key={mes.competencia}
                    empresa={nome}
                    mes={mes}
                    atual={mes.competencia === meses.at(-1)}
                    escolhida={id === central.empresa.id && mes.competencia === central.competencia}
                    aoClicar={() => {
                      escolher(id, mes.competencia)
                      setDetalhe(true)
                    }}
                  />
                ))}
              </tr>
            ))}
          </tbody>
        </table>
      </div>
      {detalhe && <JanelaDoMes central={central} aoFechar={() => setDetalhe(false)} />}
    </Painel>
  )
}
