/*
 * Builds the Portuguese sentence that tells why a person's VR or VA came out at zero and how to
 * solve it. When items exist, the reason comes from them or from the day count. Without items,
 * either the convention in use does not provide the vale, or the fallback to the profile found no
 * value there or no profile at all. The helpers return fragments without a full stop, and
 * porQueSemVale joins them and closes the sentence.
 */
import { diaBr } from '@/data/calendario/textos'
import { PARA_RESOLVER } from '@/data/gravacao/paraResolver'
import type { TipoDeVale } from '../tipos'
import { porQueZeroDias } from './dias'
import { ultimoDia } from './escolha'
import { type ItemDeAlimentacao, type PedidoDosVales, VALE_DO_TIPO } from './itens'
import { ROTULO_DA_ABA } from './regras'

const OU = '; ou'
const LIGUE = `${OU} ligue a convenção da categoria em Convenções do Benefício`
const NOMES = { VR: 'vale-refeição', VA: 'vale-alimentação' }
const COLUNAS = { VR: 'coluna VR / dia', VA: 'coluna VA' }
const ZERO_DIA = { VR: 'zero dia de vale-refeição no mês', VA: 'zero dia de vale-alimentação no período' }

function semValorNoPerfil(tipo: TipoDeVale, perfil: string, motivo: string): string {
  const [porque, coluna] =
    tipo === 'VR'
      ? [`o perfil de benefício "${perfil}" não tem valor de VR (${motivo})`, COLUNAS.VR]
      : [
          `sem VA: ${motivo}, e o perfil "${perfil}" não tem valor de vale-alimentação`,
          `${COLUNAS.VA} (valor por dia ou por mês)`,
        ]
  // PARA_RESOLVER has to stay in these texts: faltaDeValor looks for it to tell a missing value
  // from the other reasons.
  return `${porque}. ${PARA_RESOLVER} ${ROTULO_DA_ABA} → perfil "${perfil}" → ${coluna} → Salvar${LIGUE} (o ${tipo} da convenção vale no lugar do perfil)`
}

function semPerfil(tipo: TipoDeVale, motivo: string): string {
  const escolha = `${PARA_RESOLVER} abra a ficha → aba Benefícios → escolha o perfil → Salvar alterações`
  return tipo === 'VR'
    ? `sem perfil de benefício na ficha (${motivo}). ${escolha} (o perfil precisa ter o VR / dia em ${ROTULO_DA_ABA})${LIGUE}`
    : `sem VA: ${motivo}, e a ficha não tem perfil de benefício. ${escolha} (e o perfil precisa ter o valor do VA em ${ROTULO_DA_ABA} → coluna VA)${LIGUE}`
}

/** A saída mais simples, quando só falta convenção porque o fim da última já passou. */
function prolongarAQueAcabou({ politica, dias }: PedidoDosVales): string {
  const { motivo, candidatas } = politica.resolucao
  // Candidates without a last day drop out, and an end inside the month does not count as past.
  // For competencia 2024-05, 2024-04-30 stays and 2024-05-01 goes.
  const acabaram = candidatas
    .flatMap(candidata => ultimoDia(candidata) ?? [])
    .filter(fim => fim < `${dias.competencia}-01`)
  // ISO days sort as text in date order, so the last one is the latest end. With another motivo,
  // or an empty list, the result is falsy and no hint is added.
  const fim = motivo === 'fora-da-vigencia' && acabaram.sort().at(-1)
  return fim
    ? `${OU}, se a que acabou em ${diaBr(fim)} continua a valer, crie dela uma versão que comece até esse dia, com outro fim`
    : ''
}

function aConvencaoNaoPreve({ politica, perfil }: PedidoDosVales, tipo: TipoDeVale): string {
  const caminho = perfil
    ? `${ROTULO_DA_ABA} → perfil "${perfil.nome}" → ${COLUNAS[tipo]} → Salvar (o perfil completa o que a convenção não prevê)`
    : `abra a ficha → aba Benefícios → escolha o perfil de benefício (com a ${COLUNAS[tipo]} preenchida em Parâmetros DP) → Salvar alterações`
  const politicas = politica.usadas.map(({ nome }) => nome).join(' / ')
  return `a convenção (${politicas}) não prevê ${tipo} para esta categoria. ${PARA_RESOLVER} se a empresa dá ${tipo} mesmo assim: ${caminho}${OU}, se esta pessoa não recebe ${tipo}, desmarque "Recebe ${NOMES[tipo]}" na ficha → Salvar alterações.`
}

/** Em poucas palavras, para juntar quem ficou sem vale; nulo se o motivo não é a falta de um valor. */
export const faltaDeValor = (motivo: string): string | null =>
  motivo.includes(PARA_RESOLVER) ? 'sem valor na convenção nem no perfil' : null

/** Por que um vale saiu zero; `itens` são só os dele. */
export function porQueSemVale(pedido: PedidoDosVales, tipo: TipoDeVale, itens: readonly ItemDeAlimentacao[]): string {
  const { politica, perfil, dias } = pedido
  // An item that gave no vales explains itself first; the day count is asked next, and the generic
  // phrase is the last resort.
  if (itens.length)
    return (
      itens.find(({ vales }) => !vales)?.foraPorque ??
      porQueZeroDias(dias, VALE_DO_TIPO[tipo]) ??
      (politica.recuo ? ZERO_DIA[tipo] : 'zero vale no mês')
    )
  // Without recuo the convention itself was applied, so having no items means that it has no such
  // vale for this category.
  if (!politica.recuo) return aConvencaoNaoPreve(pedido, tipo)
  const motivo = politica.porQueRecuo || 'sem convenção'
  const saidas = perfil ? semValorNoPerfil(tipo, perfil.nome, motivo) : semPerfil(tipo, motivo)
  return `${saidas}${prolongarAQueAcabou(pedido)}.`
}
