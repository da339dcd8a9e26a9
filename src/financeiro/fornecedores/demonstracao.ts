import { type Dia, somarDias } from '@/data/calendario/dias'
import { cnpjDeExemplo, cpfDeExemplo, telefoneDeExemplo } from '@/data/demonstracao/numeros'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { criarSorteio, type Sorteio } from '@/data/demonstracao/sorteio'
import type { Fornecedor } from './tipos'

type Chave = 'cnpj' | 'cpf' | 'email' | 'telefone' | 'aleatoria' | 'nenhuma'

const FORNECEDORES = {
  imobiliaria: ['Imobiliária Morro Azul Ltda', 'des-aluguel', 'cnpj'],
  energia: ['Companhia Serrana de Energia S.A.', 'des-utilidades', 'cnpj'],
  internet: ['Fibra da Baía Telecomunicações Ltda', 'des-utilidades', 'email'],
  contabilidade: ['Prado & Nogueira Contabilidade', 'des-contabil', 'email'],
  advocacia: ['Valadares Sociedade de Advogados', 'des-juridico', 'aleatoria'],
  sistemas: ['Maré Alta Informática Ltda', 'des-sistemas', 'aleatoria'],
  combustivel: ['Auto Posto Três Pontes Ltda', 'des-veiculos', 'cnpj'],
  oficina: ['Oficina Mecânica Engenho Novo Ltda', 'des-veiculos', 'telefone'],
  locadora: ['Rota Litoral Locadora de Veículos Ltda', 'cus-supervisao', 'cnpj'],
  seguradora: ['Âncora Fluminense Seguros S.A.', 'des-outras', 'cnpj'],
  uniformes: ['Confecções Fio Forte Ltda', 'cus-uniforme', 'cnpj'],
  calcados: ['Passo Firme Calçados Profissionais Ltda', 'cus-uniforme', 'telefone'],
  epi: ['Escudo Equipamentos de Proteção Ltda', 'cus-epi', 'email'],
  radios: ['Onda Curta Radiocomunicação Ltda', 'cus-epi', 'aleatoria'],
  limpeza: ['Distribuidora Brilho Carioca Ltda', 'cus-material', 'cnpj'],
  papelaria: ['Papelaria Ponto e Vírgula Ltda', 'des-outras', 'nenhuma'],
  clinica: ['Clínica Boa Jornada de Medicina do Trabalho Ltda', 'cus-exames', 'email'],
  escola: ['Academia Sentinela de Formação Ltda', 'cus-exames', 'cnpj'],
  saude: ['Vida Serena Assistência Médica S.A.', 'cus-saude', 'cnpj'],
  eletricista: ['Josué Tavares Instalações Elétricas', 'des-outras', 'cpf'],
} satisfies Record<string, [nome: string, categoriaId: string, chave: Chave]>

export type FornecedorDeExemplo = keyof typeof FORNECEDORES

export const fornecedorDeExemplo = (qual: FornecedorDeExemplo) => ({
  fornecedorId: `fornecedor-${qual}`,
  fornecedorNome: FORNECEDORES[qual][0],
  categoriaId: FORNECEDORES[qual][1],
})

const chaveAleatoria = ({ digitos }: Sorteio) =>
  `a${digitos(6)}f-${digitos(3)}c-4${digitos(3)}-b${digitos(3)}-e${digitos(11)}`

/** Em quantos dias vence cada certidão exigida; "" é a que veio sem data, e nulo, a que nunca veio. */
const CERTIDOES: Partial<Record<FornecedorDeExemplo, Record<string, number | '' | null>>> = {
  uniformes: { federal: 140, fgts: 24, trabalhista: 160 },
  epi: { federal: 95, estadual: 50 },
  limpeza: { federal: 120, fgts: 6 },
  calcados: { federal: -12, trabalhista: 75 },
  oficina: { municipal: '' },
  eletricista: { trabalhista: null },
}

function certidoes(qual: FornecedorDeExemplo, hoje: Dia) {
  const exigidas = Object.entries(CERTIDOES[qual] ?? {})
  return {
    documentosExigidos: exigidas.map(([id]) => id),
    documentos: exigidas.flatMap(([id, dias]) =>
      dias === null ? [] : { id, validade: dias === '' ? '' : somarDias(hoje, dias) },
    ),
  }
}

function fornecedor(qual: FornecedorDeExemplo, hoje: Dia): Fornecedor {
  const [nome, categoriaId, chave] = FORNECEDORES[qual]
  const { fornecedorId: id } = fornecedorDeExemplo(qual)
  const sorteio = criarSorteio(id)
  const cnpj = cnpjDeExemplo(sorteio)
  const telefone = telefoneDeExemplo(sorteio)
  const email = `financeiro@${qual}.example`
  const chaves = { cnpj, telefone, email, cpf: cpfDeExemplo(sorteio), aleatoria: chaveAleatoria(sorteio), nenhuma: '' }
  return {
    id,
    nome,
    cnpj,
    telefone,
    email,
    chavePix: chaves[chave],
    categoriasIds: [categoriaId],
    prazoPagamentoDias: sorteio.um([15, 28, 30]),
    ...certidoes(qual, hoje),
    ativo: true,
  }
}

export const parte: ParteDaDemonstracao = {
  gerar: hoje =>
    (Object.keys(FORNECEDORES) as FornecedorDeExemplo[]).map(qual => documento('fornecedores', fornecedor(qual, hoje))),
}
