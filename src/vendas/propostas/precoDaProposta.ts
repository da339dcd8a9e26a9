import type { ParametrosDoDp } from '@/cadastro/parametros'
import type { ConvencaoDaBiblioteca } from '@/convencoes/tipos'
import type { BaseParaCalculo } from '@/data/base/linhas'
import { type Dia, ehMes, type Mes, proximaCompetencia } from '@/data/calendario/dias'
import type { ParametrosDoPreco } from '@/folha/parametros/formacaoDoPreco'
import { diaDaViradaNoPrazo } from '../comparar/cenarioDoPosto'
import { convencaoQueAcabou, precoNaConvencao } from '../comparar/convencaoNoPreco'
import { type Negociacao, negociarDesconto } from '../precos/negociacao'
import { parametrosDoPreco, regimeDoPreco } from '../precos/parametros'
import { precificarPostos } from '../precos/precificacaoAutomatica'
import type { AvisoDoPreco, ResultadoDoPreco } from '../precos/tipos'
import { type PrecosNasViradas, precoNasViradasDaJornada, primeiraViradaNoContrato } from '../precos/viradasDaJornada'
import type { ConvencaoDaProposta, Proposta, ValorDoAno } from './tipos'
import { valePenaMostrarOsAnos, valoresPorAno } from './valoresPorAno'

export const PRAZO_PADRAO = 12

/** O que o preço lê da proposta. */
export type PropostaComPreco = Pick<
  Proposta,
  'itens' | 'estrutura' | 'prazoContratoMeses' | 'inicioVigencia' | 'regime' | 'modoTributo' | 'descontoPct'
> & { convencao?: Pick<ConvencaoDaProposta, 'id'> }

/** O preço se refaz no envio com isto mesmo: a página e o servidor dão cada um o seu. */
export interface RegrasDoPreco {
  config: Pick<
    ParametrosDoDp,
    'cargos' | 'categoriaDosCargos' | 'enquadramentoDeCargos' | 'comercial' | 'noturno' | 'risco'
  >
  /** Entre elas, a que a proposta escolheu. */
  convencoes: readonly ConvencaoDaBiblioteca[]
  dia: Dia
  baseLegal: BaseParaCalculo
}

/** Sem o mês escolhido, o serviço começa no que vem. */
const primeiroMes = (inicio: string | undefined, dia: Dia): Mes =>
  ehMes(inicio) ? inicio : proximaCompetencia(dia.slice(0, 7))

/** Os parâmetros da empresa com o regime desta proposta, na lei do ano em que o contrato começa. */
export function parametrosDaProposta(
  { regime, modoTributo, inicioVigencia, prazoContratoMeses }: PropostaComPreco,
  { config, dia }: RegrasDoPreco,
): ParametrosDoPreco {
  const daEmpresa = parametrosDoPreco(config)
  const inicio = primeiroMes(inicioVigencia, dia)
  return {
    ...daEmpresa,
    ...(regime && { regime, simplesNacional: regime === 'simples' }),
    modoTributo: modoTributo ?? daEmpresa.modoTributo ?? 'unico',
    diaDaProposta: dia,
    anoDeVigencia: Number(inicio.slice(0, 4)),
    diaDaJornada: diaDaViradaNoPrazo(inicio, prazoContratoMeses) ?? dia,
  }
}

export interface PrecoDaProposta {
  parametros: ParametrosDoPreco
  resultado: ResultadoDoPreco
  negociacao: Negociacao
  /** O valor de cada ano do contrato; nulo quando não há diferença a mostrar. */
  porAno: ValorDoAno[] | null
  /** O preço antes e depois de cada redução da jornada legal; nulo quando nenhuma o muda. */
  nasViradas: PrecosNasViradas | null
}

const SEM_A_CONVENCAO: AvisoDoPreco = {
  texto: 'A convenção desta proposta já não está na biblioteca: o preço usa os salários da empresa.',
  onde: 'O que o cliente lê → Trazer de uma convenção',
}

/** Sem o imposto, o ano seguinte sairia mais barato do que custa. */
const semOImpostoDe = (ano: number): AvisoDoPreco => ({
  texto: `O imposto de ${ano} ainda não está na tabela: o preço desse ano repete o do primeiro.`,
  onde: 'Parâmetros → Tributos',
})

export function precificarProposta(proposta: PropostaComPreco, regras: RegrasDoPreco): PrecoDaProposta {
  const { itens, estrutura, descontoPct, inicioVigencia } = proposta
  const { config, dia, baseLegal } = regras
  const convencaoId = proposta.convencao?.id
  const convencao = regras.convencoes.find(({ id }) => id === convencaoId)
  // O campo apagado vale zero.
  const prazoContratoMeses = proposta.prazoContratoMeses || PRAZO_PADRAO
  const parametros = parametrosDaProposta(proposta, regras)
  const precificar = (mudanca: Partial<ParametrosDoPreco> = {}) => {
    const mudados = { ...parametros, ...mudanca }
    const daFuncao = (funcao: string) => precoNaConvencao({ convencao, funcao, config, parametros: mudados, dia })
    const contrato = { estrutura, prazoContratoMeses, ...(convencao && { daFuncao }) }
    return precificarPostos(itens, config.cargos, mudados, contrato, baseLegal)
  }
  const negociado = (preco: ResultadoDoPreco) => negociarDesconto(preco, descontoPct).precoNegociadoCentavos
  const resultado = precificar()
  if (convencaoId && !convencao) resultado.avisos.push(SEM_A_CONVENCAO)
  // A cópia da proposta do ano passado, e o rascunho que ficou por enviar, trazem a convenção de então.
  const acabou = convencaoQueAcabou(convencao, dia, 'desta proposta')
  if (acabou) resultado.avisos.push({ texto: acabou, onde: SEM_A_CONVENCAO.onde })
  const inicio = primeiroMes(inicioVigencia, dia)
  const negociacao = negociarDesconto(resultado, descontoPct)
  function mensalDoAno(ano: number): number {
    const doAno = ano === parametros.anoDeVigencia ? resultado : precificar({ anoDeVigencia: ano })
    if (doAno.completo) return negociado(doAno)
    resultado.avisos.push(semOImpostoDe(ano))
    return negociacao.precoNegociadoCentavos
  }
  const anos = resultado.completo
    ? valoresPorAno({
        inicio,
        meses: prazoContratoMeses,
        modoTributo: parametros.modoTributo!,
        baseLegal,
        mensalDoAno,
        regime: regimeDoPreco(parametros),
      })
    : []
  // O de cada ano seguinte diz o mesmo.
  const doPercentual = anos.flatMap(({ avisos }) => avisos)[0]
  if (doPercentual) resultado.avisos.push({ texto: doPercentual, onde: 'Parâmetros → Tributos' })
  const nasViradas =
    resultado.completo && primeiraViradaNoContrato(`${inicio}-01`, prazoContratoMeses)
      ? precoNasViradasDaJornada({
          inicio,
          meses: prazoContratoMeses,
          precificarNoDia: dia => negociado(precificar({ diaDaJornada: dia ?? '' })),
        })
      : null
  return { parametros, resultado, negociacao, porAno: valePenaMostrarOsAnos(anos) ? anos : null, nasViradas }
}
