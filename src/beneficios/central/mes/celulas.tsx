/*
 * Cells that condense one line of the month: the transport, the days and the amount to load. Each
 * takes the whole line and picks out its fields, with no state. Detail that does not fit goes to a
 * tooltip or to small text below the main value.
 */
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { nomeDoSistema } from '../../transporte/cartoes'
import type { LinhaDaCentral } from './pendencias'

interface DaLinha {
  linha: LinhaDaCentral
}

/**
 * Shows the first leg and counts the rest: three legs read as the first plus "+ 2 trechos". With
 * no legs, origem takes their place in both text and tooltip.
 */
export function Conducao({ linha: { trechos, origem, temRota } }: DaLinha) {
  return (
    <div title={trechos.join('\n') || origem} className="max-w-36 max-2xl:max-w-24">
      <p className={temRota ? 'truncate' : 'truncate text-slate-500'}>{trechos[0] ?? origem}</p>
      {trechos.length > 1 && (
        <p className="text-xs text-slate-600">+ {pluralizar(trechos.length - 1, 'trecho', 'trechos')}</p>
      )}
    </div>
  )
}

/**
 * Adds up the month's deductions under the days. One entry shows its own label; with two or more,
 * say 2 and 1, the text is "−3 no mês".
 */
export function Dias({ linha: { dias, explicacao, descontosDoMes } }: DaLinha) {
  const [unico, outro] = descontosDoMes
  return (
    <div title={explicacao}>
      {dias}
      {unico && (
        <p className="text-xs whitespace-normal text-amber-800">
          −{descontosDoMes.reduce((soma, { n }) => soma + n, 0)} {outro ? 'no mês' : unico.rotulo}
        </p>
      )}
    </div>
  )
}

export function Carga({ linha: { carregarCentavos, porCartao, semCartao, va } }: DaLinha) {
  // With a single card and nothing left without one, the amount beside the card name is omitted,
  // as the total above is enough.
  const umSo = porCartao.length === 1 && !semCartao
  return (
    <>
      <b className="font-semibold">{formatarCentavos(carregarCentavos)}</b>
      {porCartao.map(parte => (
        <p key={parte.sistema} className="text-xs text-slate-600">
          {nomeDoSistema(parte.sistema)}
          {!umSo && `: ${formatarCentavos(parte.carregarCentavos)}`}
        </p>
      ))}
      {semCartao && (
        <p className="text-xs whitespace-normal text-amber-800">
          {nomeDoSistema(null)}: <span className="whitespace-nowrap">{formatarCentavos(semCartao.valorCentavos)}</span>
        </p>
      )}
      {!!va?.carregarCentavos && (
        <p className="text-xs text-emerald-700">+ VA {formatarCentavos(va.carregarCentavos)}</p>
      )}
    </>
  )
}
