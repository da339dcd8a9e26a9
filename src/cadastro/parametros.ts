import type { ComValeDesde } from '@nuvem/comum/anteriores'
import { useCallback, useMemo } from 'react'
import type { DadosAntigosDaOperadora, DadosDaOperadora } from '@/beneficios/operadoras/tipos'
import type { FaltaDoPonto } from '@/beneficios/parametros/faltaDoPonto'
import type { ParametrosDoPedido } from '@/beneficios/parametros/parametrosDoPedidoBeneficio'
import type { IntegracaoVt, PerfilBeneficio, PoliticaBeneficio, TarifaVt, TaxaDatada } from '@/beneficios/tipos'
import type { ChavesDaRegua } from '@/convencoes/regua/chaves'
import type { RubricaLancavel } from '@/convencoes/rubricas/rubricasLancaveis'
import type { FeriadoDefinido } from '@/data/calendario/catalogoDeFeriados'
import { semIndefinidos } from '@/data/gravacao/dados'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { useDoc } from '@/data/leituras/ganchos'
import type { ComPassado } from '@/data/passado/passado'
import type { ParametrosDeRisco } from '@/folha/adicionais/adicionaisDeRisco'
import type { ParametrosNoturno } from '@/folha/adicionais/adicionalNoturno'
import type { ParametrosHoraExtra } from '@/folha/adicionais/horaExtra'
import type { FaixaDoSalarioFamilia } from '@/folha/familia/salarioFamilia'
import type { CobrancaAutomatica } from '@/folha/parametros/cobrancaAutomatica'
import type { DiasDePagamento } from '@/folha/parametros/diasDePagamento'
import type { ParametrosDoPreco } from '@/folha/parametros/formacaoDoPreco'
import type { AjusteDaComplementar, RegraDoAfastamento } from '@/folha/parametros/mesJaPago'
import type { EncargosDaEmpresa } from './empresas/encargos'
import type { CampoDoAviso } from './parametros/avisosDoDp'
import { PARAMETROS_DO_DP_PADRAO } from './parametros/padrao'
import { comAsMudancas, type MudancasDosParametros } from './parametros/rascunho'
import type { AlteracaoDeSalario, Cargo, CargoTirado } from './tipos'

export interface QuemRespondeu {
  por: string
  porNome: string
  em: string
}

/** O documento `config/dp`: os ajustes do departamento pessoal, cada chave com a tela que a edita. */
export interface ParametrosDoDp extends ComPassado, Partial<Record<CampoDoAviso, number | null>> {
  toleranciaAtrasoMin: number
  minutosParaFalta: number
  intervaloPadraoMin: number
  intervaloRastreioSeg: number
  empresas: Partial<EncargosDaEmpresa>[]
  perfis: PerfilBeneficio[]
  cargos: Cargo[]
  cargosHistorico?: AlteracaoDeSalario[]
  cargosTirados?: CargoTirado[]
  /** A categoria sindical que a empresa respondeu para cada cargo; nula quando a resposta foi apagada. */
  categoriaDosCargos?: Record<string, string | null>
  categoriaDosCargosQuem?: Record<string, QuemRespondeu | null>
  /** A função que a empresa disse que cada cargo exerce. */
  enquadramentoDeCargos?: Record<string, string | null>
  enquadramentoSindical?: ChavesDaRegua
  departamentos?: string[]
  /** Ausente vale o mesmo que "confirmar". */
  transferenciaEntreEmpresas?: 'confirmar' | 'bloquear'
  cobrancaAutomatica?: CobrancaAutomatica
  /** Abaixo disto, um contrato conta como apertado. */
  margemAlvoPct?: number
  conviteModelo?: string
  risco?: ParametrosDeRisco
  noturno?: Partial<ParametrosNoturno>
  horaExtra?: Partial<ParametrosHoraExtra>
  /** O teto e a cota digitados pela empresa: com os dois, valem no lugar dos da Base. */
  salarioFamilia?: FaixaDoSalarioFamilia | null
  diasDePagamento?: DiasDePagamento
  folhaComplementar?: AjusteDaComplementar
  /** Ausente vale o mesmo que "perguntar". */
  refazerPorAfastamento?: RegraDoAfastamento
  politicasBeneficio?: PoliticaBeneficio[]
  pedidoBeneficio?: Partial<ParametrosDoPedido>
  beneficioFaltaDoPonto?: FaltaDoPonto
  operadorasPorEmpresa?: Readonly<Record<string, DadosDaOperadora>>
  apb?: DadosAntigosDaOperadora
  tarifasVT?: TarifaVt[]
  integracoesVT?: IntegracaoVt[]
  /** Ausente, nenhuma operadora de transporte cobra taxa. */
  taxasDasOperadorasVT?: TaxaDatada[]
  /** Quanto do salário se desconta pelo vale-transporte; 6 quando ausente. */
  vtDescontoPct?: number
  /** As empresas que medem esse teto no salário dos dias de vínculo; ausente ou falso, no salário cheio. */
  tetoVtProporcionalPorEmpresa?: Readonly<Record<string, boolean>>
  /** As empresas inscritas no Programa de Alimentação do Trabalhador. */
  patPorEmpresa?: Readonly<Record<string, boolean>>
  feriadosExtras?: string[]
  feriadosLocais?: FeriadoDefinido[]
  localPadrao?: { uf: string; municipio: string } | null
  rubricasLancaveis?: RubricaLancavel[]
  /** Quem entra depois deste dia do mês não recebe o adiantamento; 15 quando ausente. */
  adiantamento?: { corteAdmissao?: number }
  fechadoAte?: string
  /** De onde parte o fluxo de caixa de quem não cadastrou contas. */
  saldoDeCaixa?: { valorCentavos: number; em: string }
  /** Só o que a empresa mudou na formação do preço. */
  comercial?: Partial<ParametrosDoPreco>
}

export interface ParametrosDaTela {
  config: ParametrosDoDp
  carregando: boolean
  /** Verdadeiro depois da primeira leitura: antes dela `config` são só os padrões, e nada se grava por cima. */
  carregadoDoBanco: boolean
  erro: string | null
  /** Um formulário diz em `aoAbrir` o que mostrava ao abrir; sem isso, a mudança parte do que a tela mostra agora. */
  salvar: (
    mudanca: ComValeDesde<MudancasDosParametros>,
    aoAbrir?: MudancasDosParametros,
    ler?: LeituraDosParametros,
  ) => Promise<void>
}

type LeituraDosParametros = (guardados: MudancasDosParametros) => MudancasDosParametros

/** Grava as chaves desta mudança, como `gravarEdicao`; de um mapa bastam as partes que mudam. */
export function gravarParametros(
  mudanca: ComValeDesde<MudancasDosParametros>,
  aoAbrir: MudancasDosParametros,
  ler: LeituraDosParametros = guardados => guardados,
): Promise<void> {
  const chaves = Object.keys(mudanca) as (keyof ParametrosDoDp)[]
  const antes: MudancasDosParametros = Object.fromEntries(chaves.map(chave => [chave, aoAbrir[chave]]))
  return gravarEdicao('config', 'dp', antes, comAsMudancas(antes, semIndefinidos(mudanca)), {
    criar: true,
    // Os cargos e os perfis de fábrica, que ninguém gravou ainda, não passam por mudança de um colega.
    ler: (guardados: MudancasDosParametros) => ler({ ...PARAMETROS_DO_DP_PADRAO, ...guardados }),
  })
}

export function useParametrosDP(): ParametrosDaTela {
  const { data, carregando, erro: falha } = useDoc<Partial<ParametrosDoDp> & { id: string }>('config', 'dp')
  const config = useMemo<ParametrosDoDp>(() => ({ ...PARAMETROS_DO_DP_PADRAO, ...data }), [data])
  const erro = falha ? falha.message || 'Não consegui ler os parâmetros do DP.' : null

  const salvar = useCallback<ParametrosDaTela['salvar']>(
    async (mudanca, aoAbrir = config, ler) => {
      if (erro) throw new Error(`os parâmetros não carregaram (${erro}) — nada foi gravado`)
      if (carregando) throw new Error('os parâmetros ainda estão carregando — nada foi gravado')
      await gravarParametros(mudanca, aoAbrir, ler)
    },
    [config, erro, carregando],
  )
  return { config, carregando, carregadoDoBanco: !carregando && !falha, erro, salvar }
}
