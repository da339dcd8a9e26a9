/*
 * Shows the pay differences that someone has to enter by hand for one version of an instrument, in
 * three lists: months paid in another system, differences from before the raise, and people who
 * have already left. It reads risks, confirmed terminations and closed months, combines them with
 * the legal base and the cadastros, and hands them to three calculations in a single memo. One
 * generic list component renders the results and disappears when it has no rows. Nothing is saved
 * from here.
 */
import { onde } from '@nuvem/cliente/banco'
import { type ReactNode, useMemo } from 'react'
import { useFonteDaBase } from '@/data/base/SincronizadorDaBase'
import { somarDias } from '@/data/calendario/dias'
import { diaBr, mesBr } from '@/data/calendario/textos'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { estadoDasLeituras, juntarLeituras, seTiverAcesso } from '@/data/leituras/estado'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { AguardarLeitura } from '@/data/ui/pagina/AguardarLeitura'
import { mesesPagosNoutroSistema } from '@/folha/fechamento/mesesDaFolha'
import { AVISO_MAXIMO } from '@/folha/rescisao/prazos'
import type { Instrumento, VersaoDoInstrumento } from '../../instrumentos'
import type { Cadastros } from '../cadastros'
import {
  type DiferencaAMao,
  type DiferencaDeQuemSaiu,
  diferencasDeAntesDoReajuste,
  diferencasDeQuemSaiu,
  type ReajustePagoNoutroSistema,
  reajustesPagosNoutroSistema,
} from './diferencasDeAntesDoReajuste'

/**
 * Serves two lists: Partial makes the fields specific to people who left optional, so a plain
 * DiferencaAMao also fits.
 */
function quanto({ diferencaCentavos, de, ate, soNoAviso }: DiferencaAMao & Partial<DiferencaDeQuemSaiu>): string {
  const porMes = `${formatarCentavos(diferencaCentavos)} por mês`
  // When the raise reaches only days of the notice, the amount for those days leads and the
  // monthly figure moves into parentheses. The return skips de and ate, which would suggest a
  // monthly debt running between two dates.
  if (soNoAviso)
    return `+ ${formatarCentavos(soNoAviso.centavos)} por ${pluralizar(soNoAviso.dias, 'dia', 'dias')} do aviso (${porMes})`
  // Missing dates leave falsy parts that the filter removes: with de but no ate, the text ends at
  // 'desde' and its day, with no trailing comma.
  const partes = [`+ ${porMes}`, de && `desde ${diaBr(de)}`, ate && `até ${diaBr(ate)}`]
  return partes.filter(Boolean).join(', ')
}

/**
 * Here the total in parentheses comes ready in centavos; it is not recomputed from the monthly
 * value and the months shown.
 */
const quantoNosMeses = ({ porMesCentavos, de, ate, centavos }: ReajustePagoNoutroSistema): string =>
  `+ ${formatarCentavos(porMesCentavos)} por mês, de ${mesBr(de)} a ${mesBr(ate)} (${formatarCentavos(centavos)})`

interface PropsDaLista<D> {
  titulo: string
  diferencas: readonly D[]
  quanto: (diferenca: D) => string
  /**
   * When given, its text also enters the row key together with the id and the amount, so one
   * person can have several rows as long as those texts differ.
   */
  apoio?: (diferenca: D) => string
  children: ReactNode
}

function Lista<D extends { id: string; nome: string }>({
  titulo,
  diferencas,
  quanto,
  apoio,
  children,
}: PropsDaLista<D>) {
  // Returns before the children as well, so the explanatory paragraph never stands above an empty
  // list.
  if (!diferencas.length) return null
  return (
    <section aria-label={titulo} className="text-sm text-slate-700">
      {children}
      <ul className="mt-2 divide-y divide-slate-100">
        {diferencas.map(diferenca => (
          <li
            key={[diferenca.id, quanto(diferenca), apoio?.(diferenca)].join()}
            className="flex flex-wrap justify-between gap-x-4 py-1.5"
          >
            <span>
              {diferenca.nome}
              {apoio && <span className="text-slate-600"> {apoio(diferenca)}</span>}:
            </span>
            <span className="tabular-nums">{quanto(diferenca)}</span>
          </li>
        ))}
      </ul>
    </section>
  )
}

interface Props {
  cadastros: Cadastros
  instrumento: Instrumento
  versao: VersaoDoInstrumento
}

/** O que o registro do reajuste não alcança: de quem já saiu, e de quem só o recebe a partir de um dia no meio. */
export function DiferencasAMao({ cadastros, instrumento, versao }: Props) {
  const riscos = useColecaoConferida('postos_risco')
  // The window opens AVISO_MAXIMO days before the version starts because notice can outlast the
  // dismissal date: someone dismissed 20 days before the start with 30 days of notice still has
  // days inside the new version. Starting the query at vigenteDe would lose them.
  const rescisoes = useColecaoConferida(
    'rescisoes',
    onde('situacao', '==', 'confirmada'),
    onde('dtDeslig', '>=', somarDias(versao.vigenteDe, -AVISO_MAXIMO)),
  )
  const fechados = useColecaoConferida('meses_fechados')
  const baseLegal = useFonteDaBase()
  // This runs above AguardarLeitura, so it computes from whatever data the hooks hold at that
  // render; the wait governs only what is displayed. The dependencies are the data fields, so a
  // change in another property of a reading does not trigger the calculation.
  const { antesDoReajuste, noutroSistema, sairam } = useMemo(() => {
    // Both calculations about current staff take this same object, and the one for people who left
    // extends it with the terminations, so the three share the same risks and legal base.
    const doRisco = { riscos: mapaPorId(riscos.data), baseLegal }
    const registros = { ...doRisco, confirmadas: rescisoes.data }
    return {
      antesDoReajuste: diferencasDeAntesDoReajuste(cadastros, doRisco, instrumento, versao),
      noutroSistema: reajustesPagosNoutroSistema(
        cadastros,
        doRisco,
        mesesPagosNoutroSistema(fechados.data),
        instrumento,
        versao,
      ),
      sairam: diferencasDeQuemSaiu(cadastros, registros, instrumento, versao),
    }
  }, [cadastros, riscos.data, rescisoes.data, fechados.data, baseLegal, instrumento, versao])

  // The readings are joined into one state, so the lists wait together instead of showing a
  // partial set of differences. The closing note on overtime and vacations depends on the sum of
  // the three lengths, and one row in any list is enough to show it.
  return (
    <AguardarLeitura
      leitura={estadoDasLeituras(juntarLeituras(riscos, fechados, seTiverAcesso(rescisoes)))}
      oQue="as diferenças a lançar"
    >
      <Lista titulo="Meses pagos noutro sistema" diferencas={noutroSistema} quanto={quantoNosMeses}>
        <p>Meses pagos noutro sistema: lance a diferença na Pré-folha, em "Lançar em lote".</p>
      </Lista>
      <Lista titulo="Diferenças de antes do reajuste" diferencas={antesDoReajuste} quanto={quanto}>
        <p>
          Tiveram outro aumento no meio, ou mudaram de piso, de posto, de empresa ou de convenção: lance a diferença à
          mão.
        </p>
      </Lista>
      <Lista
        titulo="Já saíram e têm direito ao reajuste"
        diferencas={sairam}
        quanto={quanto}
        apoio={({ saiuEm, avisoAte }) =>
          `saiu em ${diaBr(saiuEm)}${avisoAte ? `, com aviso indenizado até ${diaBr(avisoAte)}` : ''}`
        }
      >
        <p>Já saíram e têm direito ao reajuste: a diferença se paga em rescisão complementar.</p>
        {sairam.some(({ avisoAte }) => avisoAte) && (
          <p className="mt-1">
            O aviso prévio indenizado conta como tempo de trabalho (CLT, art. 487): se o reajuste começa antes de ele
            acabar, é devido nos dias do aviso que restam, e nos adicionais, nas férias e no 13º calculados sobre eles.
          </p>
        )}
      </Lista>
      {antesDoReajuste.length + noutroSistema.length + sairam.length > 0 && (
        <p className="text-sm text-slate-600">
          As diferenças são do salário e da periculosidade: as horas extras, o adicional noturno, as férias e o 13º
          desses meses sobem com eles.
        </p>
      )}
    </AguardarLeitura>
  )
}
