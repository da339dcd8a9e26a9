/*
 * Builds the list of job titles with the union category of each, how many active people hold it
 * and how the category was reached. Titles come first from the configuration and then from the
 * staff, all joined by the key of chaveDoCargo. The result is sorted so that titles still without
 * an answer come first.
 */
import { categoriaSindicalDoCargo } from '@/cadastro/cargos/categoriaDoCargo'
import type { ChaveDaCategoria } from '@/cadastro/cargos/categorias'
import type { AjustesDasCategorias } from '@/cadastro/cargos/categoriasDosCargos'
import { chaveDoCargo } from '@/cadastro/cargos/funcaoDoCargo'
import type { QuemRespondeu } from '@/cadastro/parametros'
import { estaAtivaEm } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { naoEhFreelancer } from '@/cadastro/vinculo'
import type { Dia } from '@/data/calendario/dias'
import { compararTexto } from '@/data/texto/basico'

/** Da que mais pede resposta para a que já a tem. */
const SITUACOES = {
  nenhuma: 'pendente',
  palpite: 'palpite',
  enquadramento: 'enquadramento',
  'cargo-respondido': 'respondido',
} as const

export interface CargoECategoria {
  chave: string
  cargo: string
  pessoas: number
  exemplos: string[]
  categoria: ChaveDaCategoria | null
  situacao: (typeof SITUACOES)[keyof typeof SITUACOES]
  /** A categoria que o sistema acha sem a resposta da empresa. */
  palpite: ChaveDaCategoria | null
  porque: string
  respondidoPor: QuemRespondeu | null
}

const EXEMPLOS = 3

/**
 * Starts with zero people; the caller counts them later on this same object. The guess is computed
 * again with the company's answers emptied, so a title already answered still shows what would be
 * found without the answer.
 */
function linhaDoCargo(chave: string, cargo: string, config: AjustesDasCategorias): CargoECategoria {
  const { categoria, origem, porque } = categoriaSindicalDoCargo(cargo, config)
  return {
    chave,
    cargo,
    categoria,
    porque,
    pessoas: 0,
    exemplos: [],
    situacao: SITUACOES[origem],
    palpite: categoriaSindicalDoCargo(cargo, { ...config, categoriaDosCargos: {} }).categoria,
    respondidoPor: config.categoriaDosCargosQuem?.[chave] ?? null,
  }
}

interface Quadro {
  config: AjustesDasCategorias
  funcionarios: readonly Funcionario[]
  hoje: Dia
}

export function cargosPorCategoria({ config, funcionarios, hoje }: Quadro): CargoECategoria[] {
  const linhas = new Map<string, CargoECategoria>()
  // Spellings with the same key share one row, and the first one seen names it. A title without a
  // key gets no row.
  function linhaDe(cargo = '') {
    const chave = chaveDoCargo(cargo)
    if (chave && !linhas.has(chave)) linhas.set(chave, linhaDoCargo(chave, cargo.trim(), config))
    return linhas.get(chave)
  }
  // Registered titles go in before people, so their spelling prevails and titles nobody holds
  // still appear with zero. An inactive title is skipped here, yet returns if an active person
  // still has it.
  for (const { nome, ativo } of config.cargos) if (ativo !== false) linhaDe(nome)
  for (const pessoa of funcionarios) {
    const linha = naoEhFreelancer(pessoa) && estaAtivaEm(pessoa, hoje) && linhaDe(pessoa.cargo)
    if (!linha) continue
    linha.pessoas++
    if (linha.exemplos.length < EXEMPLOS) linha.exemplos.push(pessoa.nome)
  }
  // The rank is the position in SITUACOES, so reordering that object reorders the list. Ties go to
  // the title with more people, then to the alphabet.
  const ordem = ({ situacao }: CargoECategoria) => Object.values(SITUACOES).indexOf(situacao)
  return [...linhas.values()].sort(
    (a, b) => ordem(a) - ordem(b) || b.pessoas - a.pessoas || compararTexto(a.cargo, b.cargo),
  )
}
