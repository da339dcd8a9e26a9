/**
 * Holds the example suppliers as a fixed table, indexed by a short key, and turns a key into the
 * fields that an entry needs to point at its supplier. This type limits which kind of Pix key a
 * row may declare, with 'nenhuma' for a supplier that has none.
 */
export type Chave = 'cnpj' | 'cpf' | 'email' | 'telefone' | 'aleatoria' | 'nenhuma'

/**
 * `satisfies` checks the shape of each row and still keeps the literal keys, which
 * `FornecedorDeExemplo` depends on; a `Record<string, …>` annotation would widen them to any
 * string.
 */
export const FORNECEDORES = {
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

/**
 * A mistyped supplier therefore fails to compile instead of giving an undefined row.
 */
export type FornecedorDeExemplo = keyof typeof FORNECEDORES

/**
 * 'energia' gives the id 'fornecedor-energia' and the category 'des-utilidades'. The third column,
 * the kind of key, is left out.
 */
export const fornecedorDeExemplo = (qual: FornecedorDeExemplo) => ({
  fornecedorId: `fornecedor-${qual}`,
  fornecedorNome: FORNECEDORES[qual][0],
  categoriaId: FORNECEDORES[qual][1],
})
