/*
 * Sets the withholdings of the contract beside those of the law, tax by tax, and settles which of
 * them are recorded. The facts of the nota go through the legal calculation, the accountant's
 * decisions are laid over the result, and only then are the two sides compared. Without the
 * central the contract's amounts stand and a difference only yields a warning; with it, the law
 * replaces them where it answers. The comparison travels with the result, and textoDaComparacao
 * later turns it into one sentence.
 */
import { fonteDaBase } from '@/data/base/fonte'
import { type BaseParaCalculo, ROTULOS_DAS_DIMENSOES } from '@/data/base/linhas'
import { TRIBUTOS, TRIBUTOS_RETIDOS, type TributoRetido } from '@/data/base/tributosRetidos'
import { hoje } from '@/data/calendario/fuso'
import { escoposEmJogo } from '@/data/contador/vigencia'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { NOME_DA_CENTRAL_CONTABIL } from '@/sessao/permissoes/telas/contador'
import { inteiroNaoNegativo } from '../../fatura/fatos'
import { municipioComUf, municipioPorIbge } from '../../fiscal/municipios'
import type { MunicipioFiscal } from '../../fiscal/tipos'
import type { Contrato, ItemDeRetencao } from '../../tipos'
import { type DatasDaNota, type RetencoesDoContrato, retencoesDoContrato } from '../calcularRetencoes'
import { retencoesDosItens, valorRetido } from '../contas'
import { calcularPelaLei, type ItemPelaLei, issSeRetido, itensPelaLei, NOME_DO_CALCULO_LEGAL } from './calcularPelaLei'
import { comAsDecisoesDoContador } from './decisoesDoContador'
import { type ContextoDaLei, fatosDaNota } from './fatosDaNota'
import { comIssDoCadastro } from './issPelaLei'

/**
 * Groups the pending matters by who can solve them; the keys must cover whatever quem can hold,
 * since the result indexes the lists in comparar.
 */
const GRUPO_DE_QUEM = { quem_digitou: 'cadastro', contador: 'contador', plataforma: 'base' } as const

export interface ItemComparado {
  id: TributoRetido
  rotulo: string
  contratoCentavos: number
  /** Nulo enquanto a lei não responde. */
  leiCentavos: number | null
  motivo: string
  /**
   * Stays false while the law is pending, so no divergence does not mean that both sides agree.
   */
  diverge: boolean
}

export interface ComparacaoComALei {
  itens: ItemComparado[]
  diverge: boolean
  pendencias: string[]
  /**
   * Same messages as pendencias, sorted by who solves them. Optional, and oQueFalta copes with its
   * absence.
   */
  pendenciasPorQuem?: Record<'cadastro' | 'contador' | 'base', string[]>
  quemMandou: 'motor' | 'contrato'
}

export type RetencoesComALei = RetencoesDoContrato & { comparacao: ComparacaoComALei | null }

/**
 * A "no" from the law is worth zero and can diverge from the contract; a pending answer is null
 * and cannot.
 */
function oQueALeiDiz(daLei: ItemPelaLei): Pick<ItemComparado, 'leiCentavos' | 'motivo'> {
  if ('pendente' in daLei) return { leiCentavos: null, motivo: daLei.pendente }
  return 'nao' in daLei ? { leiCentavos: 0, motivo: daLei.nao } : { leiCentavos: daLei.centavos, motivo: daLei.motivo }
}

/** A Base só conhece a cidade pelo código, e às vezes já começa pelo nome do tributo. */
function motivoParaLer(motivo: string, rotulo: string, municipio: MunicipioFiscal | null): string {
  const comCidade = municipio
    ? motivo.replace(`${ROTULOS_DAS_DIMENSOES.municipio_ibge} ${municipio.ibge}`, municipioComUf(municipio))
    : motivo
  // Callers put the label in front again, so it is cut here to avoid showing twice: with the label
  // "ISS", "ISS: sem alíquota" loses five characters and becomes "sem alíquota".
  return comCidade.startsWith(`${rotulo}: `) ? comCidade.slice(rotulo.length + 2) : comCidade
}

function comparar(
  doContrato: ItemDeRetencao[],
  daLei: Record<TributoRetido, ItemPelaLei>,
  municipio: MunicipioFiscal | null,
): ComparacaoComALei {
  const pendencias: string[] = []
  const pendenciasPorQuem: ComparacaoComALei['pendenciasPorQuem'] = { cadastro: [], contador: [], base: [] }
  const itens = TRIBUTOS.map(id => {
    const resposta = daLei[id]
    const rotulo = TRIBUTOS_RETIDOS[id].rotulo
    const contratoCentavos = valorRetido(doContrato, id)
    const { leiCentavos, ...lei } = oQueALeiDiz(resposta)
    const motivo = motivoParaLer(lei.motivo, rotulo, municipio)
    if ('pendente' in resposta)
      for (const lista of [pendencias, pendenciasPorQuem[GRUPO_DE_QUEM[resposta.quem]]])
        lista.push(`${rotulo}: ${motivo}`)
    // A contract of 1100 centavos against a legal zero diverges; against a null it does not. The
    // comparison is exact, so one centavo is enough.
    const diverge = leiCentavos !== null && leiCentavos !== contratoCentavos
    return { id, rotulo, contratoCentavos, leiCentavos, motivo, diverge }
  })
  // The contract is the starting answer; only the last return of compararComALei changes it to the
  // engine.
  return { itens, diverge: itens.some(({ diverge }) => diverge), pendencias, pendenciasPorQuem, quemMandou: 'contrato' }
}

/**
 * The fallback to zero only satisfies the type: an item that diverges has an amount from the law.
 */
const divergencias = (
  { itens }: ComparacaoComALei,
  frase: (item: ItemComparado, contrato: string, lei: string) => string,
) =>
  itens
    .filter(({ diverge }) => diverge)
    .map(item => frase(item, formatarCentavos(item.contratoCentavos), formatarCentavos(item.leiCentavos ?? 0)))
    .join('; ')

/** Decide o que se grava: sem a central, o contrato; com ela, a lei onde responde e o contrato no resto. */
export function compararComALei(
  resultado: RetencoesDoContrato,
  brutoCentavos: number,
  contrato: Contrato | null | undefined,
  contexto: ContextoDaLei | null,
  datas: DatasDaNota = {},
): RetencoesComALei {
  // The gross amount already recorded with the contract's withholdings wins over the argument, so
  // both sides are worked out on the same base.
  const bruto = resultado.gravadas?.brutoCentavos ?? inteiroNaoNegativo(brutoCentavos)
  // A null comparison means that none was made: no context, a contract result that is itself
  // blocked, or a gross amount that is zero or invalid.
  if (!contexto || resultado.bloqueio || !bruto) return { ...resultado, comparacao: null }
  const fatos = fatosDaNota(bruto, contrato, contexto, datas)
  const { municipioDeIncidencia, servico } = fatos
  const fonte = comIssDoCadastro(
    contexto.fonte ?? fonteDaBase(),
    contexto.config,
    municipioDeIncidencia,
    servico.subitemLc116,
  )
  const calculo = calcularPelaLei(fatos, fonte)
  const doContrato = resultado.gravadas?.itens ?? []
  const escopos = escoposEmJogo(contexto.empresa?.id, contrato?.fiscal?.servicoId, contrato?.id)
  // Must run before comparar, so that the differences and the pending list already reflect what
  // the accountant decided. The ISS "if withheld" is handed over only when the contract states no
  // ISS rate.
  const daLei = comAsDecisoesDoContador(itensPelaLei(calculo), {
    fonte,
    escopos,
    contrato,
    doContrato,
    dia: datas.emissao || hoje(),
    issSemAliquota: contrato?.retencoes?.issPct === undefined ? issSeRetido(calculo) : null,
  })
  const comparacao = comparar(doContrato, daLei, municipioPorIbge(contexto.config, municipioDeIncidencia))
  const diferencas = divergencias(
    comparacao,
    ({ rotulo, motivo }, noContrato, naLei) =>
      `${rotulo}: contrato ${noContrato}, lei ${naLei}${motivo && ` (${motivo})`}`,
  )
  // Empty strings are dropped, which lets the callers pass "text && sentence" without testing it
  // first.
  const avisando = (...novos: string[]) => ({
    ...resultado,
    avisos: [...resultado.avisos, ...novos.filter(Boolean)],
    comparacao,
  })

  if (!contexto.centralLigada)
    return avisando(
      diferencas &&
        `A retenção do contrato é diferente da que a lei manda — ${diferencas}. Vale o contrato (sem a ${NOME_DA_CENTRAL_CONTABIL}, o digitado manda); confira com o contador e ajuste o contrato.`,
    )
  // A blocking matter keeps the whole contract instead of mixing the two sources. It is read from
  // the raw calculation, so an accountant's decision on that tax does not lift it.
  if (calculo.bloqueio)
    return avisando(
      `O ${NOME_DO_CALCULO_LEGAL} não fechou a conta (${calculo.bloqueio}) — ficou a retenção do contrato.`,
    )

  // Chosen tax by tax: a pending one keeps the contract's items, an answered one takes the law's,
  // and a "no" removes the tax even if the contract withholds it. With INSS pending and a "no" for
  // IRRF, the contract's INSS stays and its IRRF goes.
  const itens = TRIBUTOS.flatMap(tipo => {
    const resposta = daLei[tipo]
    if ('pendente' in resposta) return doContrato.filter(({ id }) => id === tipo)
    return 'calc' in resposta ? resposta.calc : []
  })
  const pendentes = comparacao.pendencias.join('; ')
  // The totals are rebuilt from the chosen items, since those of the contract may no longer match;
  // with no item left, null is recorded.
  return {
    ...avisando(
      diferencas &&
        `Com a ${NOME_DA_CENTRAL_CONTABIL} ligada, a retenção segue a lei pelo ${NOME_DO_CALCULO_LEGAL} (o contrato dizia outra coisa) — ${diferencas}.`,
      pendentes && `Ficou o valor do contrato onde a lei ainda não responde: ${pendentes}.`,
    ),
    gravadas: itens.length ? retencoesDosItens(bruto, itens) : null,
    comparacao: { ...comparacao, quemMandou: 'motor' },
  }
}

/**
 * The same legal source feeds the contract's calculation and the law's. A baseLegal passed in
 * replaces the one in the context, so that the two cannot differ merely by being read from
 * different sources.
 */
export const retencoesComALei = (
  brutoCentavos: number,
  contrato: Contrato | null | undefined,
  contexto: ContextoDaLei | null,
  datas: DatasDaNota = {},
  baseLegal: BaseParaCalculo | undefined = contexto?.fonte,
): RetencoesComALei =>
  compararComALei(
    retencoesDoContrato(brutoCentavos, contrato, datas, baseLegal),
    brutoCentavos,
    contrato,
    contexto && { ...contexto, fonte: baseLegal },
    datas,
  )

/** Primeiro o que o próprio usuário pode corrigir. */
function oQueFalta({ pendencias, pendenciasPorQuem }: ComparacaoComALei): string {
  // Without the groups, everything pending is treated as something missing from the cadastro.
  const { cadastro, contador, base } = pendenciasPorQuem ?? { cadastro: pendencias, contador: [], base: [] }
  if (cadastro.length)
    return `${cadastro.length === 1 ? 'falta um dado' : `faltam ${cadastro.length} dados`} no cadastro (${cadastro[0]})`
  if (contador.length) return `aguarda decisão do contador (${contador[0]})`
  return base.length ? `a Base Fiscal não responde para esta data (${base[0]})` : ''
}

export function textoDaComparacao(comparacao: ComparacaoComALei | null): string {
  if (!comparacao) return ''
  // Without a divergence, the text speaks only of what is still pending, and is empty when nothing
  // is.
  if (!comparacao.diverge) {
    const falta = oQueFalta(comparacao)
    return falta && `retenção pela lei: ${falta} — vale o contrato`
  }
  const lista = divergencias(
    comparacao,
    ({ rotulo }, contrato, lei) => `${rotulo} ${contrato} no contrato × ${lei} pela lei`,
  )
  return comparacao.quemMandou === 'motor'
    ? `retenção pela lei (${NOME_DA_CENTRAL_CONTABIL}): ${lista}`
    : `a retenção do contrato difere da lei — ${lista} (vale o contrato; confira com o contador)`
}
