/*
 * Lays out the main facts of a note draft as a list of labels and values. The texts are gathered
 * in one object, and its entries are drawn in the order they were written.
 */
import { mesBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { percentualEmTexto } from '@/data/texto/numeros'
import { formatarCodigoNacional } from '../fiscal/codigos'
import { faltaAliquotaDoIss } from './opcaoPeloSimples'
import type { RascunhoDaNota } from './tipos'

export function ResumoDaNota(nota: Pick<RascunhoDaNota, 'competencia' | 'servico' | 'valores' | 'prestador'>) {
  const { competencia, servico, valores } = nota
  const { issPct, issRetido, issCentavos } = valores
  // A null rate leaves the label as plain "ISS". With withholding, the row is then called "ISS,
  // retido".
  const doIss = issPct === null ? 'ISS' : `ISS de ${percentualEmTexto(issPct)}`
  // A null rate has two readings: it is still missing, or the tax is paid through the DAS.
  // faltaAliquotaDoIss tells them apart.
  const semAliquota = faltaAliquotaDoIss(nota) ? 'falta a alíquota' : 'no DAS'
  // The municipal code is joined to the national one with a dot, and filter(Boolean) avoids a
  // trailing dot when there is none.
  const campos = {
    Competência: mesBr(competencia),
    'Código do serviço': [formatarCodigoNacional(servico.cTribNac), servico.cTribMun].filter(Boolean).join('.'),
    'Local da prestação': `${servico.municipioPrestacaoNome}/${servico.ufPrestacao}`,
    'Valor do serviço': formatarCentavos(valores.servicoCentavos),
    [issRetido ? `${doIss}, retido` : doIss]: issPct === null ? semAliquota : formatarCentavos(issCentavos),
    'Retido na fonte': formatarCentavos(valores.totalRetidoCentavos),
    'Líquido da nota': formatarCentavos(valores.liquidoCentavos),
  }
  return (
    <dl className="grid grid-cols-[repeat(auto-fill,minmax(7.5rem,1fr))] gap-x-4 gap-y-2 text-sm">
      {Object.entries(campos).map(([rotulo, valor]) => (
        <div key={rotulo}>
          <dt className="text-xs text-slate-600">{rotulo}</dt>
          <dd className="tabular-nums">{valor || '—'}</dd>
        </div>
      ))}
    </dl>
  )
}
