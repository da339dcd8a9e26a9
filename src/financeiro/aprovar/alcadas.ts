/*
 * Works out which role must approve an amount and whether a second role follows. Stored settings
 * enter through `politicaDeAprovacao`, which drops unreadable tiers and rules so that later steps
 * can rely on the shape. `alcadasQueValem` then chooses between a specific rule's tiers and the
 * general ones, `faixaDoValor` finds the tier for the amount, and `aprovacaoPelaPolitica` returns
 * the roles with a sentence for the screen. Validation and the written summary work directly on a
 * list of tiers. No state is kept between calls.
 */
import { comoLista, ehMapa } from '@nuvem/comum/valores'
import { aparado } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'

export const PAPEIS_DA_ALCADA = ['Admin', 'Financeiro', 'Suprimentos', 'Operacional', 'RH', 'Comercial'] as const

export interface FaixaDeAlcada {
  /**
   * Inclusive upper limit in cents: a tier of 1_000_00 still covers exactly R$ 1.000,00, while
   * 1_000_01 moves on to the next one.
   */
  ateCentavos: number
  papel: string
  /** Com ele a faixa tem dois níveis, dados por duas pessoas. */
  segundoPapel?: string
}

/**
 * A null criterion restricts nothing; one that is set must equal the value in the context for the
 * rule to match.
 */
export interface CriteriosDaAlcada {
  tipo: 'pagamento' | 'compra' | null
  empresaId: string | null
  centroCustoId: string | null
}

export interface RegraDeAlcada extends CriteriosDaAlcada {
  id: string
  nome: string
  alcadas: FaixaDeAlcada[]
}

export interface MudancaDasAlcadas {
  em: string
  porNome: string
  porUid: string
  motivo: string
  resumo: string
}

/** A chave `compras` de `config/dp`. */
export interface AlcadasDePagamento {
  alcadas?: FaixaDeAlcada[]
  especificas?: Partial<RegraDeAlcada>[]
  quemLancaNaoAprova?: boolean
  /** Com "ja-aprovado", quem aprovou o pedido de benefício aprovou também a conta dele. */
  pagamentoDoBeneficio?: 'pela-alcada' | 'ja-aprovado'
  adminPreparaEAprovaBeneficio?: boolean
  historico?: MudancaDasAlcadas[]
}

export interface PoliticaDeAprovacao {
  alcadas: FaixaDeAlcada[]
  especificas: RegraDeAlcada[]
  quemLancaNaoAprova: boolean
}

/**
 * Matching and ranking both walk this list, so a new criterion has no effect until its key is
 * added here.
 */
const CRITERIOS = ['tipo', 'empresaId', 'centroCustoId'] as const

const textoOuNulo = (valor: unknown) => aparado(valor) || null

export const faixasLegiveis = (faixas: unknown): FaixaDeAlcada[] =>
  comoLista(faixas).flatMap(faixa => {
    // `Number.isFinite` does not convert, so a limit stored as the text "1000" drops the whole
    // tier instead of being read as a number.
    if (!ehMapa(faixa) || !Number.isFinite(faixa.ateCentavos)) return []
    const papel = textoOuNulo(faixa.papel)
    const segundoPapel = textoOuNulo(faixa.segundoPapel)
    return papel ? [{ ateCentavos: Number(faixa.ateCentavos), papel, ...(segundoPapel && { segundoPapel }) }] : []
  })

export const quantosCriterios = (regra: CriteriosDaAlcada): number => CRITERIOS.filter(chave => regra[chave]).length

const regrasEspecificas = (compras: unknown): RegraDeAlcada[] =>
  comoLista(ehMapa(compras) && compras.especificas).flatMap((crua, i) => {
    if (!ehMapa(crua)) return []
    // The fallback id and name use the position in the stored list, before anything is dropped: a
    // nameless fourth rule is "Regra 4" even if an earlier one was discarded.
    const regra: RegraDeAlcada = {
      id: textoOuNulo(crua.id) ?? `r${i}`,
      nome: textoOuNulo(crua.nome) ?? `Regra ${i + 1}`,
      tipo: crua.tipo === 'pagamento' || crua.tipo === 'compra' ? crua.tipo : null,
      empresaId: textoOuNulo(crua.empresaId),
      centroCustoId: textoOuNulo(crua.centroCustoId),
      alcadas: faixasLegiveis(crua.alcadas),
    }
    // Without criteria a rule would match every context and displace the general tiers; without
    // tiers it could win and then demand no approval at all.
    return regra.alcadas.length && quantosCriterios(regra) ? [regra] : []
  })

export const politicaDeAprovacao = (compras: AlcadasDePagamento | null | undefined): PoliticaDeAprovacao => ({
  alcadas: faixasLegiveis(compras?.alcadas),
  especificas: regrasEspecificas(compras),
  quemLancaNaoAprova: compras?.quemLancaNaoAprova === true,
})

/** Vale a regra com mais critérios; no empate, a que vem antes. */
export function alcadasQueValem(
  gerais: FaixaDeAlcada[],
  regras: readonly RegraDeAlcada[],
  contexto: Partial<CriteriosDaAlcada>,
): { alcadas: FaixaDeAlcada[]; regra: string | null } {
  // `filter` yields a new array, so sorting leaves the caller's rules untouched, and the stable
  // sort is what keeps list order on a tie. For company a and cost centre c, a rule on a and a
  // later rule on c both score 1, so the first wins.
  const [vencedora] = regras
    .filter(regra => CRITERIOS.every(chave => !regra[chave] || regra[chave] === contexto[chave]))
    .sort((a, b) => quantosCriterios(b) - quantosCriterios(a))
  return { alcadas: vencedora?.alcadas ?? gerais, regra: vencedora?.nome ?? null }
}

/**
 * Returns a sorted copy holding the same tier objects; `saoDaMesmaFaixa` depends on that identity.
 */
export const ordenarFaixas = <F extends FaixaDeAlcada>(faixas: readonly F[]): F[] =>
  faixas.toSorted((a, b) => a.ateCentavos - b.ateCentavos)

/** Acima da última faixa, ainda vale ela. */
function faixaDoValor(valorCentavos: number, alcadas: readonly FaixaDeAlcada[]): FaixaDeAlcada | undefined {
  const faixas = ordenarFaixas(alcadas)
  // The ascending order makes the first match the tightest tier. With limits 1_000_00 and
  // 10_000_00, an amount of 50_000_00 matches neither and takes the last; an empty list gives
  // undefined.
  return faixas.find(({ ateCentavos }) => ateCentavos >= valorCentavos) ?? faixas.at(-1)
}

export function saoDaMesmaFaixa(
  valores: readonly [number, number],
  { alcadas: gerais, especificas }: PoliticaDeAprovacao,
  contexto: Partial<CriteriosDaAlcada>,
): boolean {
  const { alcadas } = alcadasQueValem(gerais, especificas, contexto)
  const [uma, outra] = valores.map(valor => faixaDoValor(valor, alcadas))
  // Compares object identity, not limits. Two amounts above the last limit share its tier, and
  // with no tiers both sides are undefined, which also counts as the same.
  return uma === outra
}

export interface AprovacaoExigida {
  precisaAprovar: boolean
  papeis: string[]
  explicacao: string
  segundoPapel?: string
}

export function aprovacaoPelaAlcada(valorCentavos: number, alcadas: readonly FaixaDeAlcada[]): AprovacaoExigida {
  const faixa = faixaDoValor(valorCentavos, alcadas)
  if (!faixa)
    return { precisaAprovar: false, papeis: [], explicacao: 'Nenhuma alçada configurada — a compra segue direto.' }
  const { ateCentavos, papel, segundoPapel } = faixa
  const depois = segundoPapel ? ` e depois de ${segundoPapel} (dois níveis)` : ''
  return {
    precisaAprovar: true,
    papeis: [papel],
    explicacao: `${valorCentavos <= ateCentavos ? 'Até' : 'Acima de'} ${formatarCentavos(ateCentavos)} — aprovação de ${papel}${depois}.`,
    ...(segundoPapel && { segundoPapel }),
  }
}

/** A faixa de um valor, já com o nome da regra que a escolheu. */
export function aprovacaoPelaPolitica(
  valorCentavos: number,
  { alcadas: gerais, especificas }: PoliticaDeAprovacao,
  contexto: Partial<CriteriosDaAlcada>,
): AprovacaoExigida {
  const { alcadas, regra } = alcadasQueValem(gerais, especificas, contexto)
  const exigida = aprovacaoPelaAlcada(valorCentavos, alcadas)
  // The prefix tells the reader that a specific rule, not the general tiers, set the demand.
  return regra ? { ...exigida, explicacao: `Regra "${regra}": ${exigida.explicacao}` } : exigida
}

export function validarFaixas(faixas: readonly FaixaDeAlcada[]): { indice: number; texto: string }[] {
  return faixas.flatMap(({ papel, ateCentavos }, indice) => {
    const igual = faixas.slice(0, indice).findLastIndex(outra => outra.ateCentavos === ateCentavos)
    const textos = [
      !papel?.trim() && 'Escolha quem libera nesta faixa.',
      Number.isFinite(ateCentavos) && ateCentavos > 0
        ? igual >= 0 && `Já existe uma faixa até ${formatarCentavos(ateCentavos)} (linha ${igual + 1}).`
        : 'O valor da faixa precisa ser maior que zero.',
    ]
    return textos.flatMap(texto => (texto ? [{ indice, texto }] : []))
  })
}

export function resumoDasAlcadas({ alcadas = [] }: { alcadas?: readonly FaixaDeAlcada[] }): string {
  const faixas = ordenarFaixas(alcadas)
  const ultima = faixas.at(-1)
  if (!ultima)
    return 'Hoje nenhum pagamento precisa de aprovação: qualquer pessoa com acesso a Contas a Pagar pode dar baixa.'
  const limite = ({ ateCentavos }: FaixaDeAlcada) => formatarCentavos(ateCentavos)
  const quem = ({ papel, segundoPapel }: FaixaDeAlcada) =>
    segundoPapel ? `${papel} e depois ${segundoPapel} (dois níveis)` : papel
  // Each tier starts where the previous one ends, and the closing part repeats the last tier's
  // approvers because amounts above it still fall there.
  return [
    ...faixas.map((faixa, i) => `${i ? `De ${limite(faixas[i - 1]!)} até` : 'Até'} ${limite(faixa)}: ${quem(faixa)}`),
    `Acima de ${limite(ultima)}: ${quem(ultima)}`,
  ].join(' · ')
}
