import { normalizarTexto } from '@/data/texto/basico'
import { lembrando } from '@/data/texto/lembrando'
import type { Lotacao } from '@/escalas/tipos'
import type { Funcionario } from './tipos'

/** Os vínculos que uma ficha pode ter: o valor gravado e o que se lê na tela. */
export const vinculosDoCadastro = [
  { valor: 'CLT - Prazo Indeterminado', rotulo: 'CLT - Efetivo' },
  { valor: 'CLT - Contrato Experiência', rotulo: 'CLT - Experiência' },
  { valor: 'Estágio', rotulo: 'Estágio' },
  { valor: 'Jovem Aprendiz', rotulo: 'Jovem Aprendiz' },
  { valor: 'PJ / Terceirizado', rotulo: 'PJ / Terceirizado' },
] as const

export const rotuloDoVinculo = (vinculo: string): string =>
  vinculosDoCadastro.find(({ valor }) => valor === vinculo)?.rotulo ?? vinculo

const HORAS_DO_TEMPO_PARCIAL = 30

/** Até aqui o salário é proporcional às horas (CLT, art. 58-A); uma semana mais curta do que a da lei não o diminui. */
export const ehTempoParcial = (horasPorSemana: number | null): horasPorSemana is number =>
  !!horasPorSemana && horasPorSemana <= HORAS_DO_TEMPO_PARCIAL

export const vinculoPadrao = 'CLT - Prazo Indeterminado'
export const vinculoPj = 'PJ / Terceirizado'
/** Quem trabalha por diária vem da lista de freelancers: na ficha só se escolhe para desfazer um contrato. */
export const vinculoFreelancer = 'Freelancer'
export const cargoDeFreelancer = 'Ronda (freelancer)'

const PALAVRAS_DE_FREELANCER = new Set(['freelancer', 'free lancer', 'freela', 'diarista', 'autonomo'])

const paraComparar = lembrando(texto => normalizarTexto(texto).trim())
const emComparacao = (texto: unknown): string => paraComparar(String(texto ?? ''))
const dizFreelancer = (texto: unknown): boolean => PALAVRAS_DE_FREELANCER.has(emComparacao(texto))

type PessoaComVinculo = Pick<Funcionario, 'vinculo' | 'tipoJornada'>

/** O tipo de jornada só decide quando ninguém escreveu o vínculo. */
export const ehFreelancer = (pessoa: PessoaComVinculo | null | undefined): boolean =>
  !!pessoa && dizFreelancer(emComparacao(pessoa.vinculo) ? pessoa.vinculo : pessoa.tipoJornada)

export const naoEhFreelancer = (pessoa: PessoaComVinculo | null | undefined): boolean => !ehFreelancer(pessoa)

/** Tem férias, exame ocupacional e acerto na saída. Estágio, PJ e diária seguem outras leis. */
export const ehEmpregado = (pessoa: PessoaComVinculo): boolean =>
  !ehFreelancer(pessoa) && pessoa.vinculo !== vinculoPj && !emComparacao(pessoa.vinculo).startsWith('estagi')

export const ehAprendiz = (pessoa: Pick<Funcionario, 'vinculo'>): boolean => pessoa.vinculo === 'Jovem Aprendiz'

export const semFreelancers = <P extends PessoaComVinculo>(pessoas: readonly P[]): P[] =>
  pessoas.filter(naoEhFreelancer)

export const tipoDeVinculo = (pessoa: PessoaComVinculo | null | undefined): 'freelancer' | 'clt' =>
  ehFreelancer(pessoa) ? 'freelancer' : 'clt'

export const temEscalaDeFreelancer = (
  funcionarioId: string,
  escalas: readonly Pick<Lotacao, 'funcionarioId' | 'status' | 'tipoJornada'>[],
): boolean =>
  escalas.some(
    escala =>
      escala.funcionarioId === funcionarioId &&
      (escala.status || 'Ativo') === 'Ativo' &&
      dizFreelancer(escala.tipoJornada),
  )

const PALAVRAS_DO_VINCULO = [
  ['aprendiz', 'Jovem Aprendiz'],
  ['estagi', 'Estágio'],
  ['experiencia', 'CLT - Contrato Experiência'],
] as const

const VINCULO_PELO_NOME = new Map<string, string>(
  vinculosDoCadastro
    .flatMap(({ valor, rotulo }) =>
      // "CLT" sozinho é o primeiro deles, o efetivo.
      [valor, rotulo, ...valor.split(/ [-/] /), ...rotulo.split(/ [-/] /)].map(
        nome => [emComparacao(nome), valor] as const,
      ),
    )
    .reverse(),
)

/** O vínculo que um texto de fora quer dizer: "Menor aprendiz", "CLT", "Estagiária"; vazio, quando não se entende. */
export function lerVinculo(texto: string): string {
  const limpo = emComparacao(texto)
  return VINCULO_PELO_NOME.get(limpo) ?? PALAVRAS_DO_VINCULO.find(([palavra]) => limpo.includes(palavra))?.[1] ?? ''
}

/** Um empregado também pode ter uma escala por diária: ela só decide quando ninguém escreveu o vínculo. */
export const trabalhaSoPorDiaria = (
  pessoa: PessoaComVinculo & Pick<Funcionario, 'id'>,
  escalas: readonly Pick<Lotacao, 'funcionarioId' | 'status' | 'tipoJornada'>[],
): boolean => ehFreelancer(pessoa) || (!emComparacao(pessoa.vinculo) && temEscalaDeFreelancer(pessoa.id, escalas))

/** A nota sob as listas que deixam os freelancers de fora; vazia quando não há nenhum. */
export function avisoDeFreelancersOcultos(n: number): string {
  if (!(n > 0)) return ''
  const quantos = n === 1 ? '1 freelancer não aparece' : `${n} freelancers não aparecem`
  return `${quantos} aqui — quem trabalha por diária fica em DP → Freelancers.`
}
