import { SERVICOS, VIGILANCIA } from '@/cadastro/demonstracao/empresas'
import { type Dia, somarDias, somarMeses } from '@/data/calendario/dias'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import type { Instrumento } from './instrumentos'

const seguidoPor = (instrumentoId: string, empresaId: string, em: Dia, justificativa: string | null = null) => ({
  empresaId,
  instrumentoId,
  preponderante: justificativa !== null,
  justificativa,
  em,
})

function instrumentos(hoje: Dia): Instrumento[] {
  const inicio = somarMeses(hoje, -10)
  const vigente = { id: 'v1', vigenteDe: inicio, vigenteAte: somarMeses(hoje, 14), situacao: 'ativa' } as const
  return [
    {
      id: 'convencao-vigilancia',
      tipo: 'CCT',
      sindicatoLaboralId: '',
      nome: 'Convenção de exemplo — Vigilância',
      categoria: 'Vigilância patrimonial',
      versoes: [vigente],
      anexos: [seguidoPor('convencao-vigilancia', VIGILANCIA, inicio)],
    },
    {
      id: 'convencao-asseio',
      tipo: 'CCT',
      sindicatoLaboralId: '',
      nome: 'Convenção de exemplo — Asseio e conservação',
      categoria: 'Asseio e conservação',
      versoes: [vigente],
      anexos: [seguidoPor('convencao-asseio', SERVICOS, inicio, 'A maior parte do faturamento é limpeza')],
    },
    {
      id: 'convencao-bombeiros',
      tipo: 'CCT',
      sindicatoLaboralId: '',
      nome: 'Convenção de exemplo — Bombeiros civis',
      categoria: 'Bombeiro civil',
      versoes: [{ ...vigente, vigenteAte: somarDias(hoje, 20) }],
      anexos: [],
    },
  ]
}

export const parte: ParteDaDemonstracao = {
  depoisDe: ['cadastro'],
  gerar: hoje => instrumentos(hoje).map(i => documento('instrumentos', i)),
}
