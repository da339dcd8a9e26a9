/*
 * Sorts the fare integrations of the environment into those a person may use on a given day and
 * those denied, each denial with a sentence saying why. The person's active cards are filtered
 * first; the income limit comes from the legal base and the salary from the contract history, and
 * both feed one loop over the integrations. The result carries its own day, so that whoever prices
 * the route later uses the rules and the date together. A separate check, with no person involved,
 * produces the warnings for the settings screen.
 */
import { valorNaData } from '@/cadastro/contrato/vigenciaContratual'
import type { Funcionario } from '@/cadastro/tipos'
import { consultarBaseNaData, resultadoUtilizavel } from '@/data/base/consulta'
import type { BaseParaCalculo } from '@/data/base/linhas'
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { decimalDosCentavos, formatarCentavos } from '@/data/texto/dinheiro'
import { inteiroPositivo } from '@/data/texto/numeros'
import type { IntegracaoVt, TarifaVt } from '../tipos'
import { cartoesAtivos, sistemaDeCartao } from './cartoes'
import { registrosDe } from './valeTransporte'

export type PessoaComCartoes = Pick<Funcionario, 'valeTransporte' | 'salarioCentavos' | 'vigenciasContratuais'>

export interface LimiteDeRenda {
  limiteCentavos: number
  desde: Dia
}

/** Até que renda o Bilhete Único Intermunicipal vale no dia; nulo quando a Base não tem limite. */
export function limiteDeRendaDoBilheteUnico(dia: Dia, baseLegal: BaseParaCalculo): LimiteDeRenda | null {
  const resposta = consultarBaseNaData('beneficios.bilhete_unico_intermunicipal.limite_de_renda', dia, baseLegal)
  if (!resultadoUtilizavel(resposta)) return null
  const { limite_centavos, desde } = resposta.valor as Record<string, unknown>
  // A limit that does not come out as a positive integer is treated like a missing one: the caller
  // then skips the income test instead of denying everybody.
  const limiteCentavos = inteiroPositivo(limite_centavos)
  // When the base gives no valid start date, the queried day stands in, because the denial
  // sentence has to print one.
  return limiteCentavos ? { limiteCentavos, desde: ehDiaIso(desde) ? desde : dia } : null
}

export interface IntegracaoNegada {
  id: string
  nome: string
  motivo: 'sem-cadastro' | 'renda-acima'
  /**
   * True when the denied integration belongs to the BUI programme, whichever of the two reasons
   * applied.
   */
  bui: boolean
  frase: string
}

export interface IntegracoesDaPessoa {
  /**
   * Literal mark of a list already filtered for one person, which a plain list of integrations
   * does not carry.
   */
  daPessoa: true
  regras: IntegracaoVt[]
  negadas: IntegracaoNegada[]
  avisos: string[]
  dia: Dia
}

export const CHEIAS = 'a pessoa paga as tarifas cheias'
export const nomeDaIntegracao = ({ nome }: IntegracaoVt): string => nome || 'Integração'

/** O salário por que o bilhete único se mede. O aumento retroativo só chegou depois: até lá, a pessoa andou com ele. */
export const salarioNoBilheteUnico = (
  { salarioCentavos, vigenciasContratuais }: Pick<Funcionario, 'salarioCentavos' | 'vigenciasContratuais'>,
  dia: Dia,
): number | null =>
  valorNaData(
    { salarioCentavos, vigenciasContratuais: vigenciasContratuais?.map(mudanca => ({ ...mudanca, dtEf: null })) },
    'salarioCentavos',
    dia,
  )

/** As integrações que a pessoa pode usar no dia: umas pedem cadastro, e a do bilhete único, renda até um limite. */
export function integracoesDaPessoa(
  integracoes: readonly IntegracaoVt[],
  pessoa: PessoaComCartoes,
  dia: Dia,
  baseLegal: BaseParaCalculo,
): IntegracoesDaPessoa {
  const resposta: IntegracoesDaPessoa = { daPessoa: true, regras: [], negadas: [], avisos: [], dia }
  const habilitados = cartoesAtivos(pessoa.valeTransporte?.cartoes).filter(({ bui }) => bui)
  // The legal base is consulted only if some card is enabled; without one, every integration that
  // asks for registration is denied before income matters.
  const limite = habilitados.length ? limiteDeRendaDoBilheteUnico(dia, baseLegal) : null
  // Stays null when there is no limit, since the salary serves only for the comparison with it.
  const salario = limite && salarioNoBilheteUnico(pessoa, dia)
  for (const integracao of registrosDe(integracoes)) {
    const bui = integracao.programa === 'bui'
    const negar = (motivo: IntegracaoNegada['motivo'], frase: string) =>
      resposta.negadas.push({ id: integracao.id, nome: nomeDaIntegracao(integracao), motivo, bui, frase })
    // Integrations outside the BUI that ask for no registration skip all card and income checks.
    if (!bui && !integracao.exigeCadastro) {
      resposta.regras.push(integracao)
      continue
    }
    // For the BUI the mark on the card is not enough: the card's system must also be one that
    // takes part in it. For the other integrations any active card with the mark will do.
    const servem = habilitados.filter(({ sistema }) => !bui || sistemaDeCartao(sistema)?.bui)
    if (!servem.length) {
      negar(
        'sem-cadastro',
        bui
          ? `sem cadastro no BUI — nenhum cartão Riocard ativo da ficha está marcado com o Bilhete Único Intermunicipal habilitado; ${CHEIAS}`
          : `sem cadastro — ${nomeDaIntegracao(integracao)} exige cadastro, e nenhum cartão ativo da ficha está marcado como habilitado`,
      )
      continue
    }
    // The highest of the salary and the incomes declared on the matching cards counts. With a
    // salary of 300000 and a declared 350000, the comparison uses 350000, so a lower salary does
    // not hide a higher declared income.
    const renda = Math.max(...[salario, ...servem.map(cartao => cartao.rendaDeclaradaCentavos)].map(inteiroPositivo))
    // The comparison is strict: an income equal to the limit still qualifies.
    if (bui && limite && renda > limite.limiteCentavos) {
      negar(
        'renda-acima',
        `renda acima do limite do BUI — ${formatarCentavos(renda)} passa de ${formatarCentavos(limite.limiteCentavos)} (limite vigente desde ${diaBr(limite.desde)}); ${CHEIAS}`,
      )
      continue
    }
    // With no income known at all the integration is still granted on the strength of the card.
    // The length test keeps the warning from repeating for each further BUI integration.
    if (bui && limite && !renda && !resposta.avisos.length)
      resposta.avisos.push(
        `BUI: sem salário-base na ficha e sem renda declarada no cartão — vale a habilitação do cartão; confira se a renda cabe em ${formatarCentavos(limite.limiteCentavos)}.`,
      )
    resposta.regras.push(integracao)
  }
  return resposta
}

/** As do ambiente, numa lista, ou as que já se sabe que a pessoa pode usar. */
export type Integracoes = readonly IntegracaoVt[] | Pick<IntegracoesDaPessoa, 'regras' | 'dia'> | null | undefined

/**
 * An object with `regras` passes through with its own day. A plain list, or nothing, is read as
 * the rules of today, with no check of who may use them.
 */
export const lerIntegracoes = (integracoes: Integracoes): Pick<IntegracoesDaPessoa, 'regras' | 'dia'> =>
  integracoes && 'regras' in integracoes ? integracoes : { regras: registrosDe(integracoes), dia: hoje() }

/** O que a tela dos parâmetros diz debaixo de cada integração. */
export function validarIntegracao(
  { tarifaIds, conducoes, tetoCentavos, exigeTarifaId }: IntegracaoVt,
  tabela: readonly TarifaVt[],
): string[] {
  const ids = Array.isArray(tarifaIds) ? tarifaIds : []
  // Counts table rows found, not ids chosen: two ids of which one no longer exists in the table
  // give one covered fare, and the warning about needing two appears.
  const cobertas = registrosDe(tabela).filter(({ id }) => ids.includes(id))
  const maisCara = Math.max(0, ...cobertas.map(({ valorCentavos }) => inteiroPositivo(valorCentavos)))
  const teto = inteiroPositivo(tetoCentavos)
  // Each entry is either a sentence or a falsy value, and the final `flatMap` drops the latter.
  // The checks are independent, so several warnings can come out together. With fares of 530 and
  // 470 and an integration value of 500, the warning about the dearest fare appears, since 500 is
  // below 530.
  return [
    ids.length > 0 && cobertas.length < 2 && 'Integração precisa de pelo menos DUAS tarifas para valer.',
    !ids.length && 'Nenhuma tarifa escolhida — esta integração não faz efeito nenhum.',
    !(conducoes >= 2) && 'Com menos de 2 conduções não há integração — a regra é ignorada.',
    !teto && 'O valor da integração está zerado: assim o trajeto sairia de graça na conta.',
    teto > 0 &&
      teto < maisCara &&
      `O valor da integração (${decimalDosCentavos(teto)}) é menor que a passagem mais cara que ela cobre (${decimalDosCentavos(maisCara)}). Isso existe de verdade em bilhete subsidiado — confirme se é o seu caso.`,
    exigeTarifaId &&
      !ids.includes(exigeTarifaId) &&
      'A condução obrigatória não está entre as tarifas da integração — a regra nunca vai valer.',
  ].flatMap(aviso => aviso || [])
}
