/*
 * Tells which bills awaiting payment need approval because a limit watching them has been
 * exceeded, and writes the reason. linhasVigiadas does the matching for both entry points:
 * oQueLerParaOsAvisos uses it to say which limits and months to load, and
 * avisosDePagamentoPorLimite then evaluates those months and returns the text by bill id.
 * avisoPara adapts that text to the reader.
 */
import type { Mes, Periodo } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import type { Despesa } from '@/data/lancamentos/despesa'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { Ator } from '@/sessao/permissoes/ator'
import { limitesDaPessoa } from '@/sessao/permissoes/limites'
import { classificador } from '../plano/classificacao'
import { abrirRateios, idDaContaDaLinha } from '../rateio'
import { alvosDoGasto, chaveDoAlvo } from './alvos'
import { avaliadorDeLimites, primeiroMesDosLimites } from './avaliarLimites'
import { ehGastoEssencial } from './ehGastoEssencial'
import { type DadosDosLimites, type LimiteDeGasto, type LinhaDoLimite, passouDoTeto, pedeAprovacao } from './tipos'

export const esperaAprovacao = ({ status, aprovadoPor }: Despesa): boolean =>
  status !== 'Pago' && status !== 'Cancelada' && !aprovadoPor

type Contas = Pick<DadosDosLimites, 'limites' | 'despesas' | 'postos' | 'categorias'>

/** As linhas que um limite pode segurar, cada uma com os que a vigiam, na ordem da lista. */
function linhasVigiadas({ limites, despesas, postos, categorias }: Contas) {
  const exigentes = limites.filter(pedeAprovacao)
  // Without a limit that asks for approval there is nothing to classify or open.
  if (!exigentes.length) return []
  const classificar = classificador(categorias)
  const alvosDe = alvosDoGasto(postos)
  const porAlvo = agruparPor(exigentes, chaveDoAlvo)
  // Splits are opened first, so each share finds the limits of its own setor and posto.
  return abrirRateios(despesas.filter(esperaAprovacao)).despesas.flatMap(linha => {
    const { mes, categoriaId, categoria, gastoOperacional } = classificar(linha)
    // Targets come out as setor, posto and cliente; the sort restores the order of the limit list,
    // which decides whose warning is shown.
    const vigias = alvosDe(linha, mes)
      .flatMap(alvo => porAlvo.get(chaveDoAlvo(alvo)) ?? [])
      .filter(limite => !limite.categoriaId || limite.categoriaId === categoriaId)
      .sort((a, b) => exigentes.indexOf(a) - exigentes.indexOf(b))
    if (!vigias.length || !mes || !gastoOperacional) return []
    return ehGastoEssencial({ ...linha, categoriaId }, categoria?.nome)
      ? []
      : { id: idDaContaDaLinha(linha.id), mes, vigias }
  })
}

/** Os limites que podem segurar estas contas e os meses de títulos que decidem; nulo quando não há o que ler. */
export function oQueLerParaOsAvisos(contas: Contas): (Periodo & { limites: LimiteDeGasto[] }) | null {
  const linhas = linhasVigiadas(contas)
  if (!linhas.length) return null
  const vigias = new Set(linhas.flatMap(linha => linha.vigias))
  // Filtering the original list, and not spreading the Set, keeps its order.
  const limites = contas.limites.filter(limite => vigias.has(limite))
  const meses = linhas.map(({ mes }) => mes).sort()
  // The start can fall before the earliest bill, as annual and client limits need earlier months.
  return { limites, de: primeiroMesDosLimites(limites, meses[0]!), ate: meses.at(-1)! }
}

/**
 * Expects a line that has passed its ceiling. avisoPara removes the amounts by pattern, so they
 * must stay in a single pair of parentheses at the end of the phrase, with none nested.
 */
function oQuePassou({ anual, ...linha }: LinhaDoLimite, mes: Mes): string {
  const total = formatarCentavos(linha.totalCentavos)
  // The month is within bounds here, so the year is what was exceeded.
  if (anual && !passouDoTeto(linha.situacaoDoMes))
    return `passou do teto do ANO (${formatarCentavos(anual.totalCentavos)} de ${formatarCentavos(anual.tetoCentavos ?? anual.receitaCentavos)} de janeiro a ${mesBr(mes)})`
  return linha.situacao === 'deficitario'
    ? `está gastando mais do que fatura em ${mesBr(mes)} (${total} × receita ${formatarCentavos(linha.receitaCentavos)})`
    : `passou do teto em ${mesBr(mes)} (${total} de ${formatarCentavos(linha.tetoCentavos ?? 0)})`
}

/** Por id da conta, por que ela precisa de aprovação. */
export function avisosDePagamentoPorLimite(dados: DadosDosLimites): Map<string, string> {
  const avisos = new Map<string, string>()
  const porMes = agruparPor(linhasVigiadas(dados), ({ mes }) => mes)
  if (!porMes.size) return avisos
  const avaliar = avaliadorDeLimites({ ...dados, limites: dados.limites.filter(pedeAprovacao) })
  for (const [mes, linhas] of porMes) {
    const passaram = new Map(avaliar(mes).flatMap(uma => (passouDoTeto(uma.situacao) ? [[uma.limiteId, uma]] : [])))
    for (const { id, vigias } of linhas) {
      // The first exceeded limit in list order speaks for the share.
      const linha = vigias.map(limite => passaram.get(limite.id)).find(Boolean)
      // One warning per bill: the first found stays, even if another share exceeds a different
      // limit.
      if (linha && !avisos.has(id))
        avisos.set(id, `${linha.alvoNome} ${oQuePassou(linha, mes)} — este pagamento precisa de aprovação.`)
    }
  }
  return avisos
}

/**
 * An empty list of restrictions means the person sees all expenses.
 */
export const soVeParteDoGasto = (quem: Ator): boolean => limitesDaPessoa('despesas', quem).length > 0

/** Os valores somam o grupo inteiro: quem só cuida de uma empresa sabe que passou, e não de quanto. */
export const avisoPara = (quem: Ator, aviso: string): string =>
  soVeParteDoGasto(quem) ? aviso.replace(/ \([^()]*\)(?= — [^—]*$)/, '') : aviso
