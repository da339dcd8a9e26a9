/*
 * Measures how many apprentices a company must and may have, and says in a sentence whether it
 * complies. Employees are split into apprentices and others, the others lose those whose role is
 * exempt, and the limits are percentages of what remains. The counts then feed both the returned
 * figures and the sentence, so the two cannot drift apart.
 */
import { procurarCargo } from '@/cadastro/cargos'
import type { Cargo, Funcionario } from '@/cadastro/tipos'
import { ehAprendiz, ehEmpregado } from '@/cadastro/vinculo'
import { compararTexto, pluralizar } from '@/data/texto/basico'

const MINIMO_PCT = 5
const MAXIMO_PCT = 15

const BASE_LEGAL = 'CLT, art. 429, e Decreto 9.579/2018, arts. 51 e 52: de 5% a 15% das funções que pedem formação.'

type PessoaDaCota = Partial<Pick<Funcionario, 'cargo' | 'vinculo' | 'empresaId'>> & { ativo?: boolean }

interface QuadroDaEmpresa {
  cargos: readonly Pick<Cargo, 'nome' | 'nomesAnteriores' | 'contaNaCota'>[]
  pessoas: readonly PessoaDaCota[]
  /** Sem ela, todas juntas. */
  empresaId?: string | null
}

type Contagem = Record<'baseContada' | 'aprendizes' | 'minimo' | 'maximo' | 'faltam' | 'excedem', number>

function fraseDaCota({ baseContada, aprendizes, minimo, maximo, faltam, excedem }: Contagem): string {
  const quantos = (n: number) => pluralizar(n, 'aprendiz', 'aprendizes')
  if (!baseContada) return 'Nenhum trabalhador na base da cota — nada a cumprir.'
  if (faltam)
    return `Faltam ${quantos(faltam)} para o mínimo legal (${minimo} sobre ${baseContada} trabalhadores na base). Cota descumprida gera auto de infração e TAC — e o TAC vem com prazo e multa diária.`
  // The plural is fixed because a non-empty base has a ceiling of at least 1, so exceeding it
  // takes two or more.
  if (excedem)
    return `${aprendizes} aprendizes para um teto de ${maximo}. Acima de ${MAXIMO_PCT}% a contratação descaracteriza a cota; confira o enquadramento com o contador.`
  return `Cota cumprida: ${quantos(aprendizes)} para um mínimo de ${minimo} (base de ${baseContada}).`
}

export function cotaDeAprendizes({ cargos, pessoas, empresaId }: QuadroDaEmpresa) {
  const procurar = procurarCargo(cargos)
  // Estágio, PJ e diária não são empregados, e a cota se mede sobre quem é.
  const contadas = pessoas.filter(
    pessoa => pessoa.ativo !== false && ehEmpregado(pessoa) && (!empresaId || pessoa.empresaId === empresaId),
  )
  const outras = contadas.filter(pessoa => !ehAprendiz(pessoa))
  // Just an explicit false removes someone; a role that is not found, or does not say, stays in
  // the base.
  const deFora = outras.filter(({ cargo }) => procurar(cargo)?.contaNaCota === false)
  const aprendizes = contadas.length - outras.length
  // Apprentices do not enlarge their own base: 10 employees with 2 apprentices and 1 exempt leave
  // 7.
  const baseContada = outras.length - deFora.length
  // Rounds up, while the ceiling rounds down: a base of 21 gives 1.05 and 3.15, so from 2 to 3
  // apprentices.
  const minimo = Math.ceil((baseContada * MINIMO_PCT) / 100)
  // Com até seis pessoas o teto daria zero, abaixo do mínimo, e a cota nunca se cumpriria.
  const maximo = Math.max(minimo, Math.floor((baseContada * MAXIMO_PCT) / 100))
  // As the ceiling is never below the minimum, a shortage and an excess cannot both be positive.
  const faltam = Math.max(0, minimo - aprendizes)
  const excedem = Math.max(0, aprendizes - maximo)
  const contagem = { baseContada, aprendizes, minimo, maximo, faltam, excedem }
  return {
    ...contagem,
    cumpre: !faltam && !excedem,
    cargosForaDaBase: [...new Set(deFora.map(({ cargo = '' }) => cargo.trim()))].sort(compararTexto),
    pessoasForaDaBase: deFora.length,
    frase: fraseDaCota(contagem),
    base: BASE_LEGAL,
  }
}
