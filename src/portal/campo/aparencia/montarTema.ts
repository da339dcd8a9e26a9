/*
 * Turns a model into a complete theme and tells which of its colours are hard to read. The model's
 * colours are laid over the ready theme, and then the colours that depend on a changed one are
 * worked out again. The contrast check runs on that finished theme, so a derived colour that
 * already adapted raises no complaint. The list for saving asks the same check about the models
 * somebody could end up using.
 */
import { contrasteEntreCores, corComContraste, legivelSobre, misturarCores } from '@/data/ui/cor'
import type { AparenciaDoCampo, ModeloDeAparencia } from './aparencia'
import type { CoresDoTema, TemaDoCampo } from './tema'
import { TEMA_DE_SEMPRE, temaPronto } from './temasProntos'

type Modelo = Pick<ModeloDeAparencia, 'base' | 'cores' | 'nome' | 'raio'>

const CONTRASTE_DE_TEXTO = 4.5
/** O bastante para um desenho ou uma palavra grossa. */
const CONTRASTE_DE_FORMA = 3

/** O tema pronto com as cores do modelo e, para que tudo se leia, as que dependem delas. */
export function montarTema({ base, cores, nome, raio }: Modelo): TemaDoCampo {
  const pronto = temaPronto(base) ?? temaPronto(TEMA_DE_SEMPRE)!
  // A fresh object: the assignments below must not reach the ready theme, which other models
  // share.
  const cor: CoresDoTema = { ...pronto.cor, ...cores }
  if (cores.cartao) cor.cartao2 = misturarCores(cor.cartao, cor.texto, 0.04)
  if (cores.acento) {
    cor.acentoTexto = legivelSobre(cor.acento)
    // Mixed with the merged card colour, so a model that changes both the card and the accent gets
    // a tint that fits its own card.
    cor.acentoFundo = misturarCores(cor.cartao, cor.acento, pronto.escura ? 0.2 : 0.12)
    cor.acentoForte = corComContraste(cor.acento, cor.cartao, CONTRASTE_DE_TEXTO)
  }
  if (cores.topo) {
    cor.topoTexto = legivelSobre(cor.topo)
    // Needs topoTexto from the line above; swapped round, it would start from the ready theme's
    // letter colour.
    cor.topoSuave = corComContraste(misturarCores(cor.topoTexto, cor.topo, 0.25), cor.topo, CONTRASTE_DE_TEXTO)
  }
  if (cores.barra) cor.barraTexto = corComContraste(cor.barraTexto, cor.barra, CONTRASTE_DE_TEXTO)
  // Depends on two colours, so a change in either one recalculates it.
  if (cores.acento || cores.barra) cor.barraAtivo = corComContraste(cor.acento, cor.barra, CONTRASTE_DE_FORMA)
  // Only hex codes are put in capitals; a value in another CSS form passes unchanged.
  const emMaiusculas = Object.entries(cor).map(([chave, valor]) => [
    chave,
    valor.startsWith('#') ? valor.toUpperCase() : valor,
  ])
  // With ??, a radius of 0 is kept as square corners and only null takes the theme's. The id stays
  // that of the ready theme, not of the model.
  return { ...pronto, nome, raio: raio ?? pronto.raio, cor: Object.fromEntries(emMaiusculas) }
}

/**
 * The order counts: problems come out in it, and dificeisDeLer shows just the first.
 */
const PARES: readonly [letra: keyof CoresDoTema, fundo: keyof CoresDoTema, minimo: number, problema: string][] = [
  ['texto', 'cartao', CONTRASTE_DE_TEXTO, 'O texto fica difícil de ler sobre os cartões'],
  ['texto', 'fundo', CONTRASTE_DE_TEXTO, 'O texto fica difícil de ler sobre o fundo da tela'],
  ['suave', 'cartao', CONTRASTE_DE_TEXTO, 'O texto mais claro some sobre os cartões'],
  ['acentoTexto', 'acento', CONTRASTE_DE_TEXTO, 'A letra do botão principal fica difícil de ler'],
  ['topoTexto', 'topo', CONTRASTE_DE_TEXTO, 'O nome no topo fica difícil de ler'],
  ['barraTexto', 'barra', CONTRASTE_DE_TEXTO, 'Os nomes da barra de baixo ficam difíceis de ler'],
  ['barraAtivo', 'barra', CONTRASTE_DE_FORMA, 'A aba ativa quase não se distingue na barra de baixo'],
]

const umaCasa = (n: number): string => n.toFixed(1).replace('.', ',')

/** O que, neste modelo, não se leria bem na rua; vazia quando tudo se lê. */
export function problemasDeContraste(modelo: Modelo): string[] {
  const { cor } = montarTema(modelo)
  return PARES.flatMap(([letra, fundo, minimo, problema]) => {
    const contraste = contrasteEntreCores(cor[letra], cor[fundo])
    // A contrast exactly at the minimum passes.
    return contraste < minimo
      ? `${problema} (contraste ${umaCasa(contraste)}; o mínimo para ler bem é ${umaCasa(minimo)}).`
      : []
  })
}

/** Cada modelo da empresa que alguém pode vir a usar e que não se lê bem, com o primeiro motivo. */
export const dificeisDeLer = ({ modelos, padraoId, pessoaPodeTrocar }: AparenciaDoCampo): string[] =>
  modelos
    .filter(({ id }) => pessoaPodeTrocar || id === padraoId)
    .flatMap(modelo => {
      const [problema] = problemasDeContraste(modelo)
      return problema ? `"${modelo.nome}": ${problema}` : []
    })
