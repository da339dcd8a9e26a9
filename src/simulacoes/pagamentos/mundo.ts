import type { Dia, Mes } from '@/data/calendario/dias'
import { cnpjDeExemplo, cpfDeExemplo } from '@/data/demonstracao/numeros'
import type { Sorteio } from '@/data/demonstracao/sorteio'
import { limparDocumento } from '@/data/texto/documento'

/* Duas empresas de um dono, as contas delas, a quem pagam e o que cada banco escreve. */

export const EMPRESAS = { e1: 'Vigia Norte Seguranca Ltda', e2: 'Limpa Norte Servicos Ltda' } as const
export type EmpresaId = keyof typeof EMPRESAS
export const DAS_DUAS: readonly EmpresaId[] = ['e1', 'e2']

export const CONTAS = {
  b1: { apelido: 'Movimento', empresaId: 'e1', conta: '80001-1' },
  b2: { apelido: 'Folha', empresaId: 'e1', conta: '80002-2' },
  b3: { apelido: 'Limpa', empresaId: 'e2', conta: '90003-3' },
} as const
export type ContaId = keyof typeof CONTAS
export const AS_CONTAS = Object.keys(CONTAS) as ContaId[]
export const contaDe = (empresaId: EmpresaId): ContaId => (empresaId === 'e2' ? 'b3' : 'b1')

export interface Posto {
  id: string
  nome: string
  empresaId: EmpresaId
}
export const POSTOS: readonly Posto[] = [
  { id: 'p1', nome: 'Portaria Norte', empresaId: 'e1' },
  { id: 'p2', nome: 'Garagem', empresaId: 'e1' },
  { id: 'p3', nome: 'Torre Sul', empresaId: 'e1' },
  { id: 'p4', nome: 'Recepcao', empresaId: 'e1' },
  { id: 'p5', nome: 'Limpeza Patio', empresaId: 'e2' },
  { id: 'p6', nome: 'Limpeza Salas', empresaId: 'e2' },
]
export const postosDe = (empresaId: EmpresaId) => POSTOS.filter(um => um.empresaId === empresaId)

export interface Favorecido {
  nome: string
  documento: string
}

export interface Fornecedor extends Favorecido {
  id: string
  categoriaId: string
  /** Recebe por Pix. */
  pix: boolean
}

const FORNECEDORES =
  `imob|Imobiliaria Horizonte Ltda|des-aluguel, luz|Energia do Vale SA|des-utilidades, agua|Aguas do Sul SA|des-utilidades
net|Telecom Fibra Net Ltda|des-utilidades, contab|Moreira Contabilidade|des-contabil, adv|Prado Advocacia|des-juridico
soft|Nuvem Azul Sistemas|des-sistemas, loca|Rota Certa Locadora|des-veiculos, seguro|Seguradora Boa Guarda|des-outras
unif|Sol Uniformes Ltda|cus-uniforme, malha|Malharia Boa Vista|cus-uniforme, epi|Forte Equipamentos EPI|cus-epi
limpa|Distribuidora Limpa Mais|cus-material, quim|Quimica Brilho Comercio|cus-material, papel|Papelaria Central|des-outras
oficina|Oficina do Nelson|des-veiculos, posto|Auto Posto Estrela|des-veiculos, clinica|Clinica Vida Ocupacional|cus-exames
curso|Treinar Cursos Ltda|cus-exames, radio|Alfa Radios Comunicacao|cus-epi, graf|Grafica Rapida|des-outras
dedet|Dedetizadora Zero Praga|des-outras, vale|Vale Facil Beneficios|cus-vr, onibus|Bilhete Urbano Transportes|cus-vt`
    .split(/, |\n/)
    .map(um => um.split('|') as [string, string, string])

export interface Pessoa extends Favorecido {
  id: string
  empresaId: EmpresaId
  postoId: string | null
  freelancer: boolean
  salarioCentavos: number
  saiu?: true
}

const PRENOMES =
  'Ana Bruno Carla Diego Elaine Fabio Gisele Hugo Ivone Jorge Katia Luis Marcia Nelson Olga Paulo Rita Sergio Tania Vitor'.split(
    ' ',
  )
const SOBRENOMES =
  'Silva Santos Oliveira Souza Lima Pereira Costa Ferreira Almeida Ribeiro Barbosa Cardoso Moura'.split(' ')

/** Duas ou três pessoas têm o mesmo primeiro nome, e nenhuma o nome inteiro de outra. */
function criarPessoas(sorte: Sorteio, quantas: number): Pessoa[] {
  const daqui = sorte.inteiro(0, 19)
  return Array.from({ length: quantas }, (_, i) => {
    const volta = Math.floor(i / 20)
    const [um, dois] = [(i * 3 + daqui + volta) % 13, (i * 5 + 4 + volta * 2) % 13]
    const sobrenomes = [SOBRENOMES[um], SOBRENOMES[um === dois ? (dois + 1) % 13 : dois]].join(' ')
    const empresaId = i % 5 < 3 ? 'e1' : 'e2'
    return {
      id: `f${i}`,
      nome: `${PRENOMES[(i * 7 + daqui) % 20]} ${sobrenomes}`,
      documento: limparDocumento(cpfDeExemplo(sorte)),
      empresaId,
      postoId: i % 13 === 12 ? null : sorte.um(postosDe(empresaId)).id,
      freelancer: i >= quantas - 4,
      salarioCentavos: sorte.um([1621_00, 1800_00, 1950_50, 2100_00, 2502_40, 3200_00]),
    }
  })
}

export interface Mundo {
  meses: readonly Mes[]
  avulsasPorMes: number
  /** A esse dia já saíram os salários do último mês. */
  ultimoDia: Dia
  cnpjs: Record<EmpresaId, string>
  fornecedores: readonly Fornecedor[]
  vendedora: Favorecido
  pessoas: readonly Pessoa[]
  costumes: {
    /** O banco debita o arquivo de pagamentos inteiro. */
    juntaARemessa: boolean
    folhaNumDebitoSo: Record<EmpresaId, boolean>
    contaDaFolha: Record<EmpresaId, ContaId>
    baixaAFolhaAMao: boolean
    lancaAFolhaAntes: boolean
    transfereAMao: boolean
  }
}

type Tamanho = Pick<Mundo, 'meses' | 'ultimoDia' | 'avulsasPorMes'> & { quantasPessoas: number }

export function criarMundo(sorte: Sorteio, { quantasPessoas, ...tamanho }: Tamanho): Mundo {
  const cnpj = () => limparDocumento(cnpjDeExemplo(sorte))
  return {
    ...tamanho,
    cnpjs: { e1: cnpj(), e2: cnpj() },
    fornecedores: FORNECEDORES.map(([id, nome, categoriaId], i) => ({
      ...{ id, nome, categoriaId, documento: cnpj(), pix: i % 3 !== 0 },
    })),
    vendedora: { nome: 'Renata Vieira Motta', documento: limparDocumento(cpfDeExemplo(sorte)) },
    pessoas: criarPessoas(sorte, quantasPessoas),
    costumes: {
      juntaARemessa: sorte.chance(0.5),
      folhaNumDebitoSo: { e1: sorte.chance(0.5), e2: sorte.chance(0.5) },
      contaDaFolha: { e1: sorte.um(['b1', 'b2']), e2: 'b3' },
      baixaAFolhaAMao: sorte.chance(0.5),
      lancaAFolhaAntes: sorte.chance(0.6),
      transfereAMao: sorte.chance(0.5),
    },
  }
}

/** Há bancos que escrevem o nome inteiro, e bancos que o cortam e lhe colam o dia. */
export function textoDoPix(sorte: Sorteio, contaId: ContaId, { nome, documento }: Favorecido, dia: Dia): string {
  const emMaiusculas = nome.toUpperCase()
  if (contaId === 'b1')
    return `PIX ENVIADO ${sorte.chance(0.5) ? `${documento} ` : ''}${emMaiusculas.slice(0, 20).trim()}`
  if (contaId === 'b2') return `PIX TRANSF ${emMaiusculas.slice(0, 8).trim()}${dia.slice(8)}/${dia.slice(5, 7)}`
  const mascarado = `***.${documento.slice(3, 6)}.${documento.slice(6, 9)}-**`
  return `Transferencia enviada pelo Pix - ${nome} - ${mascarado} Agencia: 1 Conta: ${sorte.digitos(7)}-${sorte.digitos(1)}`
}

export function textoDoBoleto(contaId: ContaId, { nome }: Favorecido): string {
  if (contaId === 'b1') return `PAGTO ELETRON COBRANCA ${nome.toUpperCase().slice(0, 14).trim()}`
  if (contaId === 'b2') return `INT TIT ${nome.toUpperCase().slice(0, 10).trim()}`
  return `Pagamento de boleto efetuado - ${nome.slice(0, 22).trim()}`
}
