import { type Celula, textoDaCelula } from '@/data/planilha/celula'
import { lerPlanilha } from '@/data/planilha/lerPlanilha'
import { paraComparar } from '@/data/texto/basico'

export interface LinhaDaPlanilha {
  /** O número dela na planilha, como a pessoa o vê. */
  numero: number
  celulas: readonly string[]
}

export interface PlanilhaDeLeads {
  arquivo: string
  cabecalhos: readonly string[]
  linhas: readonly LinhaDaPlanilha[]
}

/** Uma conta traz todas as casas: 4500,1 + 0,2 é 4500,300000000001, que não se leria como dinheiro. */
const comoTexto = (celula: Celula) =>
  textoDaCelula(typeof celula === 'number' ? Number(celula.toFixed(2)) : celula).trim()

/** A primeira linha escrita diz os nomes das colunas. */
export async function lerPlanilhaDeLeads(arquivo: File): Promise<PlanilhaDeLeads> {
  const { linhas: todas } = await lerPlanilha(arquivo)
  const [cabecalho, ...linhas] = todas
    .map((celulas, i) => ({ numero: i + 1, celulas: celulas.map(comoTexto) }))
    .filter(({ celulas }) => celulas.some(Boolean))
  return { arquivo: arquivo.name, cabecalhos: cabecalho?.celulas ?? [], linhas }
}

export const CAMPOS_DA_IMPORTACAO = {
  nome: 'Nome da empresa',
  cnpj: 'CNPJ ou CPF',
  contato: 'Contato',
  telefone: 'Telefone',
  email: 'E-mail',
  cidade: 'Cidade',
  uf: 'UF',
  origem: 'Origem',
  segmento: 'Segmento',
  servicos: 'Serviços',
  valor: 'Valor estimado',
  fornecedorAtual: 'Fornecedor atual',
  vencimentoContratoAtual: 'Fim do contrato atual',
  observacao: 'Observação',
} as const
export type CampoDaImportacao = keyof typeof CAMPOS_DA_IMPORTACAO

/** De que coluna vem cada campo, a partir de zero. */
export type MapaDasColunas = Partial<Record<CampoDaImportacao, number>>

/** Como as planilhas chamam cada campo; sem acento e em minúsculas. Na ordem em que escolhem a coluna. */
const NOMES: Record<CampoDaImportacao, readonly string[]> = {
  cnpj: ['cnpj', 'cpf', 'documento'],
  contato: ['contato', 'responsavel', 'sindico', 'sindica', 'pessoa'],
  telefone: ['telefone', 'celular', 'whatsapp', 'fone', 'tel'],
  email: ['email', 'e mail'],
  cidade: ['cidade', 'municipio'],
  uf: ['uf', 'estado'],
  origem: ['origem', 'canal', 'fonte'],
  segmento: ['segmento', 'ramo', 'setor'],
  servicos: ['servicos', 'servico', 'interesse'],
  vencimentoContratoAtual: ['vencimento', 'fim do contrato', 'vence', 'termino'],
  fornecedorAtual: ['fornecedor', 'concorrente', 'empresa atual', 'prestadora'],
  valor: ['valor estimado', 'valor mensal', 'valor', 'preco', 'orcamento'],
  observacao: ['observacao', 'observacoes', 'obs', 'anotacao', 'anotacoes', 'comentario'],
  nome: ['nome', 'empresa', 'razao social', 'cliente', 'condominio', 'prospect', 'lead'],
}

/** Os títulos iguais ao nome do campo antes dos que só o contêm: "Nome do contato" não é o nome da empresa. */
export function casarColunas(cabecalhos: readonly string[]): MapaDasColunas {
  const titulos = cabecalhos.map(paraComparar)
  const mapa: MapaDasColunas = {}
  const serve = [
    (titulo: string, nome: string) => titulo === nome,
    (titulo: string, nome: string) => ` ${titulo} `.includes(` ${nome} `),
  ]
  for (const casa of serve)
    for (const campo of Object.keys(NOMES) as CampoDaImportacao[]) {
      if (mapa[campo] !== undefined) continue
      const livre = (i: number) => !Object.values(mapa).includes(i)
      const lugar = titulos.findIndex((titulo, i) => livre(i) && NOMES[campo].some(nome => casa(titulo, nome)))
      if (lugar >= 0) mapa[campo] = lugar
    }
  return mapa
}
