/*
 * Lists people who have already left but are still owed the raise of one instrument version, with
 * the amount due to each. Escalas and confirmed terminations are read, the former grouped by
 * employee, and a memoised calculation turns them into rows. The section appears only when there
 * are rows, and the legal note on indemnified notice only when at least one row has an avisoAte.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { AVISO_MAXIMO } from '@/afastamentos/rescisao/prazos'
import { somarDias } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { estadoDasLeituras, juntarLeituras, seTiverAcesso } from '@/data/leituras/estado'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { AguardarLeitura } from '@/data/ui/pagina/AguardarLeitura'
import type { Instrumento, VersaoDoInstrumento } from '../../instrumentos'
import type { Cadastros } from '../cadastros'
import { type DiferencaDeQuemSaiu, diferencasDeQuemSaiu } from './quemSaiu'

/**
 * Two shapes of text: a sum for a number of notice days with the monthly value in parentheses, or
 * a monthly value that ends on the day the salary changed, when there is one.
 */
function quanto({ diferencaCentavos, ate, soNoAviso }: DiferencaDeQuemSaiu): string {
  const porMes = `${formatarCentavos(diferencaCentavos)} por mês`
  // Tested first because a person owed only notice days has a finite total; the monthly wording
  // alone would overstate it.
  if (soNoAviso)
    return `+ ${formatarCentavos(soNoAviso.centavos)} por ${pluralizar(soNoAviso.dias, 'dia', 'dias')} do aviso (${porMes})`
  return `+ ${porMes}${ate ? `, até ${diaBr(ate)}, quando o salário mudou` : ''}`
}

interface Props {
  cadastros: Cadastros
  instrumento: Instrumento
  versao: VersaoDoInstrumento
}

export function ListaDeQuemSaiu({ cadastros, instrumento, versao }: Props) {
  const escalas = useColecaoConferida('escalas')
  // Reaches back AVISO_MAXIMO days before the version's start, since an indemnified notice can
  // carry an earlier dismissal into the new period. Unconfirmed terminations stay out of the
  // query.
  const rescisoes = useColecaoConferida(
    'rescisoes',
    onde('situacao', '==', 'confirmada'),
    onde('dtDeslig', '>=', somarDias(versao.vigenteDe, -AVISO_MAXIMO)),
  )
  const sairam = useMemo(() => {
    // Grouped by funcionarioId so the calculation can find a person's escalas by id rather than
    // scanning the whole collection for each termination.
    const lotacoes = agruparPor(escalas.data, ({ funcionarioId }) => funcionarioId)
    return diferencasDeQuemSaiu(cadastros, { lotacoes, confirmadas: rescisoes.data }, instrumento, versao)
  }, [cadastros, escalas.data, rescisoes.data, instrumento, versao])

  // With no rows the wait wrapper has no content at all, not even a heading. Row keys join id and
  // departure day, so the same person can appear for two departures on different days.
  return (
    <AguardarLeitura leitura={estadoDasLeituras(juntarLeituras(escalas, seTiverAcesso(rescisoes)))} oQue="quem saiu">
      {sairam.length > 0 && (
        <section aria-label="Já saíram e têm direito ao reajuste" className="text-sm text-slate-700">
          <p>Já saíram e têm direito ao reajuste: a diferença se paga em rescisão complementar.</p>
          {sairam.some(({ avisoAte }) => avisoAte) && (
            <p className="mt-1">
              O aviso prévio indenizado conta como tempo de trabalho (CLT, art. 487): se o reajuste começa antes de ele
              acabar, é devido nos dias do aviso que restam, e nos adicionais, nas férias e no 13º calculados sobre
              eles.
            </p>
          )}
          <ul className="mt-2 divide-y divide-slate-100">
            {sairam.map(linha => (
              <li key={linha.id + linha.saiuEm} className="flex flex-wrap justify-between gap-x-4 py-1.5">
                <span>
                  {linha.nome}{' '}
                  <span className="text-slate-600">
                    saiu em {diaBr(linha.saiuEm)}
                    {linha.avisoAte && `, com aviso indenizado até ${diaBr(linha.avisoAte)}`}
                  </span>
                </span>
                <span className="tabular-nums">{quanto(linha)}</span>
              </li>
            ))}
          </ul>
        </section>
      )}
    </AguardarLeitura>
  )
}
