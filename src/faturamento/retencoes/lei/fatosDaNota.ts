/*
 * Gathers into one plain object the facts the legal calculation needs about a nota: its dates, who
 * provides the service, who takes it, what the service is and where the ISS falls. They come from
 * the company, the client, the posto, the contract and the fiscal configuration, each read through
 * its own normalising helper. What the cadastro does not say is mostly kept as null instead of
 * being guessed, so that the rules can ask for it.
 */
import type { Cliente, Empresa, TipoDeTomador } from '@/cadastro/tipos'
import type { BaseParaCalculo } from '@/data/base/linhas'
import { ehMes, type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { naData } from '@/data/passado/passado'
import type { Posto } from '@/escalas/tipos'
import {
  type AnexoDoSimples,
  type FamiliaInss,
  lerAnexoDoSimples,
  type RegimeTributario,
  regimesTributarios,
  tiposDeTomador,
  valorDaLista,
} from '../../fatura/fatos'
import { municipioDaPrestacao } from '../../fiscal/municipioDaPrestacao'
import { codigoIbge, lerItemDaLc116, municipioPorNome } from '../../fiscal/municipios'
import { servicoFiscalDoContrato } from '../../fiscal/servicoFiscalDoContrato'
import type { ServicosFiscais } from '../../fiscal/tipos'
import type { Contrato } from '../../tipos'
import type { DatasDaNota } from '../calcularRetencoes'
import { deducoesDaNota } from '../deducoes'
import { regraDoContrato } from '../regra'
import type { DeducoesDaNota } from '../tipos'

export interface ContextoDaLei {
  /** Com a central do contador, manda a lei; sem ela, o contrato. */
  centralLigada: boolean
  config: ServicosFiscais | null
  /** No servidor, sempre a de `lerContextoDoFaturamento`. */
  fonte?: BaseParaCalculo
  competencia: Mes
  empresa: Empresa | null
  cliente: Cliente | null
  posto: Posto | null
  /** Os da nota que tem vários: valem se ficam todos na mesma cidade. */
  postos?: readonly Posto[]
}

/**
 * Null generally means "not known" and is not the same as false; the rules that read these facts
 * may stop and ask when they find it.
 */
export interface FatosDaNota {
  brutoCentavos: number
  /** De quem valem os valores que o contador publicou. */
  empresaId?: string
  datas: Required<DatasDaNota> & { competencia: Mes | null }
  prestador: {
    regime: RegimeTributario | null
    anexoSimples: AnexoDoSimples | null
    municipioIbge: string | null
    optanteCprb: boolean
  }
  tomador: {
    /**
     * A contract rule that marks a federal body wins over the type in the client's record.
     */
    tipo: TipoDeTomador | null
    municipioIbge: string | null
    /**
     * With a contract rule it is true unless the rule says false; without one it is null, which
     * orgaoFederalPelaLei also treats as paid through Siafi.
     */
    pagaPeloSiafi: boolean | null
    /**
     * Only a real boolean is accepted. Null must survive, because pccPelaLei refuses to answer for
     * a private company whose Simples status is unknown.
     */
    optanteSimples: boolean | null
  }
  servico: {
    subitemLc116: string | null
    /**
     * There is no false: failing to recognise a cessão or empreitada does not prove that it is not
     * one.
     */
    cessaoOuEmpreitada: true | null
    familiaInss: FamiliaInss
    /**
     * When absent, the IRRF rules take the service as "vigilancia_limpeza_mo".
     */
    naturezaIrrf?: string
  }
  municipioDeIncidencia: string | null
  /**
   * Null when the contract yields no rule, since the deductions are worked out from that rule.
   */
  baseInss: (DeducoesDaNota & { preveMaterial: boolean; contratoDiscriminaMaterial: boolean }) | null
}

const ITENS_DE_CESSAO = ['11.02', '7.10', '7.11', '17.05']

export function fatosDaNota(
  brutoCentavos: number,
  contrato: Contrato | null | undefined,
  { config, competencia, empresa: deHoje, cliente, posto, postos }: ContextoDaLei,
  { emissao = null, vencimento = null, pagamento = null }: DatasDaNota = {},
): FatosDaNota {
  // The company is taken as it stood on the last day of the competência, so a later change of
  // regime does not alter the calculation of an earlier month. Without a valid month, today's
  // record is used.
  const empresa = deHoje && ehMes(competencia) ? naData(deHoje, ultimoDiaDoMes(competencia)) : deHoje
  const regra = regraDoContrato(contrato)
  const servico = servicoFiscalDoContrato(contrato ?? undefined, config, posto?.id)
  const item = lerItemDaLc116(servico?.itemLc116)
  const lugar = { empresa, posto, postos, contrato, cliente }
  const incidencia = config && servico && municipioDaPrestacao({ ...lugar, servico, config })
  const endereco = cliente?.enderecoFiscal
  // Any one of the three signs is enough: the monitoramento family, an INSS already withheld by
  // the contract, or a listed subitem.
  const cessao = regra?.familia === 'monitoramento' || regra?.inssRetido || ITENS_DE_CESSAO.includes(item ?? '')
  return {
    brutoCentavos,
    empresaId: empresa?.id,
    datas: { emissao, vencimento, pagamento, competencia: competencia || null },
    prestador: {
      regime: valorDaLista(regimesTributarios, empresa?.regimeTributario || empresa?.fiscal?.regime),
      anexoSimples: lerAnexoDoSimples(empresa?.anexoSimples),
      municipioIbge: codigoIbge(empresa?.fiscal?.municipioIbge),
      optanteCprb: empresa?.reinf?.optanteCprb === true || empresa?.esocial?.indDesFolha === '1',
    },
    tomador: {
      tipo: regra?.orgaoFederal ? 'orgao_federal' : valorDaLista(tiposDeTomador, cliente?.tipoTomador),
      municipioIbge:
        endereco?.municipioIbge || (municipioPorNome(config, endereco?.cidade, endereco?.uf)?.ibge ?? null),
      pagaPeloSiafi: regra ? regra.pagaPeloSiafi !== false : null,
      optanteSimples: typeof cliente?.optanteSimples === 'boolean' ? cliente.optanteSimples : null,
    },
    servico: { subitemLc116: item, cessaoOuEmpreitada: cessao || null, familiaInss: regra?.familia ?? 'geral' },
    municipioDeIncidencia: codigoIbge(incidencia?.municipio?.ibge),
    baseInss: regra && {
      preveMaterial: regra.preveMaterial,
      contratoDiscriminaMaterial: regra.contratoDiscriminaMaterial === true,
      ...deducoesDaNota(brutoCentavos, regra),
    },
  }
}
