import { paraComparar } from '@/data/texto/basico'
import { ehCorDaMarca, hexParaOklch } from '@/data/ui/cor'

interface CorDoVeiculo {
  hex: string
  nome: string
  /** Falsa quando o que está no cadastro não é cor que se conheça. */
  reconhecida: boolean
  escura: boolean
}

/** Cada cor com os apelidos por que as pessoas a escrevem, sem acento. A primeira serve a quem não disse nenhuma. */
const PALETA: readonly (readonly [nome: string, hex: string, apelidos: readonly string[]])[] = [
  ['Prata', '#c3c8ce', ['prata', 'prateado', 'prateada']],
  ['Branco', '#f4f5f6', ['branco', 'branca']],
  ['Preto', '#22252a', ['preto', 'preta', 'negro', 'negra']],
  ['Grafite', '#53585f', ['grafite', 'chumbo', 'cinza escuro']],
  ['Cinza', '#8b9097', ['cinza']],
  ['Azul-marinho', '#1e3a6e', ['azul marinho', 'azul escuro', 'marinho']],
  ['Azul', '#2f6fc2', ['azul']],
  ['Vinho', '#6d1f30', ['vinho', 'bordo']],
  ['Vermelho', '#c4272f', ['vermelho', 'vermelha']],
  ['Verde-escuro', '#1f4d38', ['verde escuro', 'verde musgo']],
  ['Verde', '#2f8a57', ['verde']],
  ['Amarelo', '#f0c419', ['amarelo', 'amarela']],
  ['Dourado', '#b99a5b', ['dourado', 'dourada', 'ouro']],
  ['Laranja', '#e57a23', ['laranja']],
  ['Marrom', '#6b4a35', ['marrom', 'bronze']],
  ['Bege', '#d8ccb2', ['bege', 'areia', 'champanhe', 'champagne']],
  ['Rosa', '#dc7ea4', ['rosa']],
  ['Roxo', '#6b4a9b', ['roxo', 'roxa', 'violeta']],
  // Ao lado de outra cor, dizem só o acabamento dela: "Preto pérola".
  ['Branco', '#f4f5f6', ['gelo', 'perola']],
]

const ehEscura = (hex: string): boolean => hexParaOklch(hex)[0] < 0.5

export function lerCorDoVeiculo(cor: string): CorDoVeiculo {
  const escrita = cor.trim()
  if (ehCorDaMarca(escrita)) {
    const hex = escrita.toLowerCase()
    return { hex, nome: escrita, reconhecida: true, escura: ehEscura(hex) }
  }
  const inteiras = ` ${paraComparar(escrita)} `
  const achada = PALETA.find(([, , apelidos]) => apelidos.some(apelido => inteiras.includes(` ${apelido} `)))
  const [nome, hex] = achada ?? PALETA[0]!
  return achada
    ? { hex, nome, reconhecida: true, escura: ehEscura(hex) }
    : { hex, nome, reconhecida: !escrita, escura: false }
}
