import { type Dia, somarMeses } from '@/data/calendario/dias'
import { type Acervo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { SITUACAO_DESLIGADO } from '../situacaoDaPessoa'
import type { Funcionario } from '../tipos'
import { vinculoPadrao } from '../vinculo'

const NUNCA_FORAM_GENTE: readonly Pick<Funcionario, 'nome' | 'matricula'>[] = [
  { nome: 'TOTAL DE FUNCIONÁRIOS: 287' },
  { nome: 'NOME DO COLABORADOR', matricula: 'MATRÍCULA' },
  { nome: 'SEBASTIÃO DOS', matricula: '0874' },
  { nome: 'MARLENE GOMES PACHECO' },
]

const DUAS_VEZES = ['pessoa-048', 'pessoa-123', 'pessoa-205']

/** A mesma pessoa, como vinha numa planilha antiga: em maiúsculas, com o CPF ou só com o começo do nome. */
function repetida({ nome, cpf, tel, cargo }: Funcionario, i: number) {
  const emMaiusculas = nome.toLocaleUpperCase('pt-BR')
  return i % 2 ? { nome: emMaiusculas.split(' ').slice(0, 2).join(' '), cargo } : { nome: emMaiusculas, cpf, tel }
}

/** O que uma planilha de antigos empregados deixou no cadastro, para a faxina ter o que achar. Ela não dizia a empresa. */
function gerar(hoje: Dia, acervo: Acervo) {
  const pessoas = new Map(acervo<Funcionario>('funcionarios').map(pessoa => [pessoa.id, pessoa]))
  const repetidas = DUAS_VEZES.flatMap(id => pessoas.get(id) ?? []).map(repetida)
  return [...NUNCA_FORAM_GENTE, ...repetidas].map((sobra, i) =>
    documento('funcionarios', {
      id: `sobra-${i + 1}`,
      vinculo: vinculoPadrao,
      status: SITUACAO_DESLIGADO,
      desligamentoEm: somarMeses(hoje, -36),
      ...sobra,
    }),
  )
}

/** Depois dos benefícios: uma linha de total não tem vale-transporte. */
export const parte: ParteDaDemonstracao = { depoisDe: ['cadastro', 'beneficios'], gerar }
