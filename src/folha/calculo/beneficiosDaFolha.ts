import { type CompraDoMes, calcularCompraDoMes, fichaMarca, type OpcoesDaCompra } from '@/beneficios/compraDeBeneficio'
import type { Funcionario } from '@/cadastro/tipos'
import type { BaseParaCalculo } from '@/data/base/linhas'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { ParametrosDoDp } from '../parametros'

export interface ValeDaFolha {
  previstos: number
  pagos: number
  brutoCentavos: number
  descontoCentavos: number
}

export interface BeneficiosDaFolha extends Record<'vt' | 'vr' | 'va', ValeDaFolha> {
  /** A alimentação que a convenção manda dar e a ficha não marca. */
  vaForaDaFichaCentavos: number
  avisos: string[]
}

const SEM_VALE: ValeDaFolha = { previstos: 0, pagos: 0, brutoCentavos: 0, descontoCentavos: 0 }

const convencaoDaVa = ({ politica }: CompraDoMes): boolean =>
  politica.usadas.some(({ alimentacao }) => alimentacao.some(({ tipo }) => tipo === 'VA'))

export function beneficiosDaFolha(
  func: Funcionario,
  config: ParametrosDoDp,
  opcoes: OpcoesDaCompra,
  baseLegal: BaseParaCalculo,
): BeneficiosDaFolha {
  const compra = calcularCompraDoMes(func, config, opcoes, baseLegal)
  const { vt, dias } = compra
  const alimentacao = (tipo: 'vr' | 'va'): ValeDaFolha => {
    const { vales, brutoCentavos, descontoCentavos } = compra[tipo]
    return { previstos: dias[tipo], pagos: vales, brutoCentavos, descontoCentavos }
  }
  const [temVt, temVa] = [fichaMarca(func, 'VT'), fichaMarca(func, 'VA')]
  return {
    vt: temVt
      ? {
          previstos: dias.vt,
          pagos: vt.dias,
          brutoCentavos: vt.carregarCentavos,
          descontoCentavos: vt.descontoCentavos,
        }
      : SEM_VALE,
    vr: fichaMarca(func, 'VR') ? alimentacao('vr') : SEM_VALE,
    va: temVa ? alimentacao('va') : SEM_VALE,
    vaForaDaFichaCentavos: !temVa && convencaoDaVa(compra) ? compra.va.brutoCentavos : 0,
    avisos: temVt ? vt.avisos : [],
  }
}

export function textoDosBeneficiosComFaltas(pessoa: { faltas: number; beneficios: BeneficiosDaFolha }): string | null {
  const { vt, vr } = pessoa.beneficios
  const vales = [
    { nome: 'vale-transporte', ...vt },
    { nome: 'vale-refeição', ...vr },
  ].filter(({ previstos }) => previstos > 0)
  if (!(pessoa.faltas > 0) || !vales.length) return null
  const frases = vales.map(({ nome, pagos, previstos, brutoCentavos }) =>
    pagos < previstos
      ? `o ${nome} caiu de ${previstos} para ${pluralizar(pagos, 'dia', 'dias')} (${formatarCentavos(brutoCentavos)})`
      : `o ${nome} continua em ${pluralizar(previstos, 'dia', 'dias')} (${formatarCentavos(brutoCentavos)})`,
  )
  const perdeu = vales.some(({ pagos, previstos }) => pagos < previstos)
  return `Com ${pluralizar(pessoa.faltas, 'falta', 'faltas')}, ${frases.join('; ')}.${perdeu ? ' Benefício do dia não trabalhado não é cobrado nem pago.' : ''}`
}
