/*
 * Groups the lessons into one learning path per area of work. A trilha holds ids, not lessons, so
 * whoever shows it has to look them up in AULAS, and a renamed lesson must be renamed here as
 * well.
 */
import type { Trilha } from '../tipos'

/**
 * The order of `aulas` is the order of the work itself, from hiring to leaving in the first
 * trilha. Each lesson of AULAS is in exactly one trilha, and each cover is the trilha's own first
 * lesson.
 */
export const TRILHAS: readonly Trilha[] = [
  {
    id: 'departamento-pessoal',
    titulo: 'Da admissão ao desligamento',
    resumo: 'O que se faz com cada pessoa, do primeiro ao último dia na empresa.',
    funcao: 'Departamento Pessoal',
    capa: 'admitir',
    aulas: ['admitir', 'ferias', 'ausencias', 'desligar'],
    aprende: [
      'Cadastrar quem entra a tempo do eSocial',
      'Programar as férias antes de vencerem',
      'Conferir atestados e saber quando o INSS assume',
      'Fechar o acerto de quem sai dentro do prazo',
    ],
  },
  {
    id: 'operacao',
    titulo: 'O posto sempre coberto',
    resumo: 'Montar a escala, cobrir as faltas e acompanhar quem chegou.',
    funcao: 'Operação',
    capa: 'escala',
    aulas: ['escala', 'cobertura', 'ponto'],
    aprende: [
      'Montar e publicar a escala de um posto',
      'Achar quem pode cobrir uma falta, sem estourar as horas',
      'Ver quem está no posto e corrigir o ponto',
    ],
  },
  {
    id: 'financeiro',
    titulo: 'O dinheiro que entra e o que sai',
    resumo: 'Faturar os contratos, receber dos clientes e pagar as contas.',
    funcao: 'Financeiro',
    capa: 'faturar',
    aulas: ['faturar', 'receber', 'pagar'],
    aprende: [
      'Emitir as faturas do mês de uma vez',
      'Dar baixa no que entrou e cobrar quem atrasou',
      'Lançar, aprovar e pagar uma conta',
    ],
  },
]
