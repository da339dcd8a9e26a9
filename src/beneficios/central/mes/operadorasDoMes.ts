/*
 * Splits the month's lines by whoever carries the load, a transport operator for VT or the
 * company's supplier for the other benefits, and produces the filter test, the summary and the
 * files to send. VT is handed whole to the transport functions, which do their own splitting. The
 * other benefits go through porFornecedora, which first removes those out of the order, so summary
 * and files cover the same people.
 */
import { agruparPor } from '@/data/empresa/agruparPor'
import { compararTexto } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { Beneficio } from '../../compraDeBeneficio'
import { ajustesDosArquivos, arquivosDoMes } from '../../operadoras/arquivos/arquivosDoMes'
import type { ArquivosDoMes } from '../../operadoras/arquivos/tipos'
import { layoutDoPedido } from '../../operadoras/operadoras'
import { nomeDaOperadora } from '../../pedidos/proposta'
import { temCargaNaOperadora } from '../../pedidos/recorteDoPedido'
import { resumoVtPorSistema, type VtDoSistema } from '../../transporte/vtPorCartao'
import type { FornecedoraDe } from '../fornecedoras'
import type { MesEmCompra } from '../propostas'
import { entraNoPedido, totaisNoPedido } from './linhas'
import type { LinhaDaCentral } from './pendencias'

/** No filtro, quem tem valor sem cartão ou sem fornecedora. */
export const SEM_OPERADORA = 'nenhuma'

/**
 * The supplier belongs to the person's company and not to the person. Companies with no supplier
 * chosen fall together under whatever blank value fornecedoraDe returns, which the callers test as
 * falsy.
 */
const porFornecedora = (linhas: readonly LinhaDaCentral[], beneficio: Beneficio, fornecedoraDe: FornecedoraDe) => [
  ...agruparPor(linhas.filter(entraNoPedido), ({ func }) => fornecedoraDe(beneficio, func.empresaId ?? '')),
]

/**
 * Outside VT a line has one supplier, and a blank one becomes SEM_OPERADORA so that it can be
 * filtered. In VT the two questions are independent: one looks at the value without a card, the
 * other at the load with that operator.
 */
export function naOperadora(linha: LinhaDaCentral, operadora: string, beneficio: Beneficio, de: FornecedoraDe) {
  if (beneficio !== 'VT') return (de(beneficio, linha.func.empresaId ?? '') || SEM_OPERADORA) === operadora
  return operadora === SEM_OPERADORA ? !!linha.semCartao : temCargaNaOperadora(linha, operadora)
}

/**
 * Both paths return the same shape, so the screen can show them alike. Outside VT the fee and
 * portal fields are filled with zeros, null and false.
 */
export function operadorasDoMes(
  linhas: readonly LinhaDaCentral[],
  beneficio: Beneficio,
  { base, competencia, fornecedoraDe }: MesEmCompra,
): VtDoSistema[] {
  const { config } = base.noMes(competencia)
  if (beneficio === 'VT')
    return resumoVtPorSistema(
      {
        pessoas: linhas,
        competencia,
        tabela: config.tarifasVT ?? [],
        integracoes: config.integracoesVT ?? [],
        compraPorEmpresa: config.operadorasPorEmpresa ?? {},
        taxas: config.taxasDasOperadorasVT,
      },
      base.baseLegal,
    )
  // The group without a supplier gets a null sistema and is sorted last; the others follow by
  // name.
  return porFornecedora(linhas, beneficio, fornecedoraDe)
    .map(([id, dela]) => ({
      sistema: id || null,
      nome: id ? nomeDaOperadora(beneficio, id) : 'Sem fornecedora',
      carregarCentavos: totaisNoPedido(dela).carregarCentavos,
      pessoas: dela.length,
      taxaCentavos: 0,
      taxa: null,
      taxaPorPadrao: false,
      empresasNoPortal: 0,
    }))
    .sort((a, b) => Number(!a.sistema) - Number(!b.sistema) || compararTexto(a.nome, b.nome))
}

/**
 * A percentage with a floor of 2, so that small values remain visible: 10000 of 40000 gives 25,
 * while 300 of 40000 rounds to 1 and is raised to 2. A scale of zero gives 0 and avoids the
 * division. There is no ceiling, so escala should be the largest value compared.
 */
export const larguraDaBarra = (centavos: number, escala: number): number =>
  escala > 0 ? Math.max(2, Math.round((centavos / escala) * 100)) : 0

export function arquivosDaCentral(
  linhas: readonly LinhaDaCentral[],
  beneficio: Beneficio,
  { base, competencia, fornecedoraDe }: MesEmCompra,
  agora: Date,
): ArquivosDoMes {
  const ajustes = ajustesDosArquivos(base.noMes(competencia).config, base.empresas)
  // Reduces the lines to the fields the files need and runs one generation with the month's shared
  // settings. The caller's agora is used throughout, so the parts of one download carry the same
  // moment.
  const gerar = (dele: readonly LinhaDaCentral[], layoutId: string | null) => {
    const pessoas = dele.map(({ func, posto, dias, valorDiaCentavos, carregarCentavos }) => ({
      func,
      dias,
      valorDiaCentavos,
      carregarCentavos,
      postoId: posto?.id ?? null,
      postoNome: posto?.nome ?? null,
    }))
    return arquivosDoMes({ beneficio, layoutId, pessoas, competencia, agora, ...ajustes }, base.baseLegal)
  }
  // VT goes in a single call with no layout chosen here. The other benefits need one call per
  // supplier, because the layout depends on it.
  if (beneficio === 'VT') return gerar(linhas, null)
  const partes = porFornecedora(linhas, beneficio, fornecedoraDe).map(([operadora, dela]) =>
    gerar(dela, layoutDoPedido({ beneficio, operadora })),
  )
  // Joins the parts list by list, in supplier order, so that blocks and leftovers from one
  // supplier are kept beside the files of another.
  return {
    arquivos: partes.flatMap(({ arquivos }) => arquivos),
    bloqueios: partes.flatMap(({ bloqueios }) => bloqueios),
    fora: partes.flatMap(({ fora }) => fora),
  }
}

/**
 * The parts carry their own spaces and punctuation and are joined with nothing between them. Zero
 * counts drop out, so the sentences about blocks and leftovers appear only when there are some.
 */
export function fraseDosArquivosBaixados({ arquivos, bloqueios, fora }: ArquivosDoMes, beneficio: Beneficio): string {
  const total = arquivos.reduce((soma, { totalArquivoCentavos }) => soma + totalArquivoCentavos, 0)
  return [
    `${arquivos.length} arquivo(s)`,
    beneficio === 'VA' && ' do vale-alimentação',
    ' — um por empresa',
    beneficio === 'VT' && ' e cartão',
    `: ${formatarCentavos(total)}.`,
    bloqueios.length && ` ${bloqueios.length} não saíram (motivo na lista).`,
    fora.length && ` ${fora.length} parte(s) ficaram fora do pedido (motivo na lista).`,
  ]
    .filter(Boolean)
    .join('')
}
