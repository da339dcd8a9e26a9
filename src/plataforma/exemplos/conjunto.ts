import type { Lotacao } from '@/escalas/tipos'

/** Números que nenhum cadastro de verdade tem: por eles se acha um exemplo que perdeu a etiqueta. */
export const CNPJS_DE_EXEMPLO = ['11.111.111/0001-99', '22.222.222/0001-88'] as const

export const CLIENTES_DE_EXEMPLO = [
  { nome: 'Condomínio Residencial Vila das Palmeiras', cnpj: CNPJS_DE_EXEMPLO[0], status: 'Ativo' },
  { nome: 'Shopping Praça do Mirante', cnpj: CNPJS_DE_EXEMPLO[1], status: 'Ativo' },
] as const

/** `cliente` é a posição na lista dos clientes. */
export const POSTOS_DE_EXEMPLO = [
  { nome: 'Portaria Principal (Condomínio)', cliente: 0 },
  { nome: 'Ronda Noturna (Condomínio)', cliente: 0 },
  { nome: 'Limpeza Praça de Alimentação (Shopping)', cliente: 1 },
] as const

interface FuncaoDeExemplo {
  empresaId: string
  cargo: string
  salarioCentavos: number
  /** A posição na lista dos postos. */
  posto: number
  tipoJornada: NonNullable<Lotacao['tipoJornada']>
}

const VIGILANTE: FuncaoDeExemplo = {
  empresaId: 'EMP-01',
  cargo: 'Vigilante',
  salarioCentavos: 195_000,
  posto: 0,
  tipoJornada: '12x36',
}
const DA_LIMPEZA: FuncaoDeExemplo = {
  empresaId: 'EMP-02',
  cargo: 'Auxiliar de Limpeza',
  salarioCentavos: 141_200,
  posto: 2,
  tipoJornada: '6x1',
}

const NOMES = [
  'Anderson Figueira',
  'Beatriz Lacerda',
  'Cláudio Montenegro',
  'Daniela Quintino',
  'Evandro Saldanha',
  'Fabiana Torquato',
  'Gilson Varela',
  'Helena Ximenes',
] as const

export const PESSOAS_DE_EXEMPLO = NOMES.map((nome, k) => {
  const { posto, tipoJornada, ...contrato } = k % 2 === 0 ? VIGILANTE : DA_LIMPEZA
  return {
    ficha: {
      nome,
      matricula: String(1000 + k),
      cpf: `111.222.333-0${k}`,
      rg: `12.345.678-${k}`,
      status: 'Ativo',
      ...contrato,
    },
    posto,
    tipoJornada,
    faltou: k % 4 === 0,
  }
})
