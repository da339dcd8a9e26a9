export const areasDaImplantacao = [
  {
    id: 'empresas',
    rotulo: 'Empresas do grupo e eSocial',
    dica: 'Quem responde: o administrativo ou o DP, com o cartão CNPJ à mão.',
  },
  {
    id: 'fiscal',
    rotulo: 'Fiscal e contador',
    dica: 'Quem responde: o contador da empresa, ou quem fala com ele.',
  },
  { id: 'financeiro', rotulo: 'Financeiro', dica: 'Quem responde: o financeiro.' },
  { id: 'dp', rotulo: 'DP e RH', dica: 'Quem responde: o departamento pessoal.' },
  { id: 'operacao', rotulo: 'Operação', dica: 'Quem responde: o gerente de operações ou o comercial.' },
] as const

export type AreaDaImplantacao = (typeof areasDaImplantacao)[number]['id']

export type TipoDeCampo =
  | 'texto'
  | 'textoLongo'
  | 'simNao'
  | 'escolha'
  | 'uf'
  | 'empresa'
  | 'itemDaLista'
  | 'dinheiro'
  | 'cnpj'
  | 'cpf'
  | 'cep'
  | 'telefone'
  | 'digitos'
  | 'email'
  | 'emails'
  | 'data'
  | 'mes'
  | 'hora'
  | 'inteiro'
  | 'percentual'

export interface OpcaoDoCampo {
  valor: string
  rotulo: string
}

export interface CampoDaPergunta {
  id: string
  rotulo: string
  tipo: TipoDeCampo
  /** Falta para a área ficar completa; o rascunho se salva sem ele. */
  obrigatorio?: boolean
  /** Quantos caracteres cabem: 200 num texto de uma linha e 2.000 num longo, quando ausente. */
  max?: number
  /** Em "digitos", quantos são. */
  tamanho?: number
  /** O menor e o maior número que servem; no dinheiro, em centavos. */
  entre?: readonly [menor: number, maior: number]
  opcoes?: readonly OpcaoDoCampo[]
  /** O valor da opção que uma planilha diz por outras palavras; "" quando não se entende. */
  lerOpcao?: (escrito: string) => string
  dica?: string
  largo?: boolean
  /** Só se mostra, e só vale, enquanto o outro campo tem um destes valores. */
  mostrarSe?: { campo: string; em: readonly string[] }
  /** Em "itemDaLista", a pergunta cujos itens se escolhem. */
  lista?: string
  /** Outros títulos com que a coluna dele costuma vir numa planilha. */
  naPlanilha?: readonly string[]
}

export interface PerguntaDaImplantacao {
  id: string
  setor: AreaDaImplantacao
  titulo: string
  forma: 'unica' | 'lista' | 'porEmpresa'
  campos: readonly CampoDaPergunta[]
  /** Só nas listas. */
  item?: {
    /** 50 quando ausente. */
    maximo?: number
    /** O campo que dá nome ao item. */
    tituloDoItem: string
    /** Os campos que, iguais, fazem de dois itens sem CPF nem CNPJ o mesmo; ausente, só o título. */
    identidade?: readonly string[]
    /** A lista pode ficar vazia; o item que houver tem os seus obrigatórios. */
    opcional?: true
    /** Por que uma linha da planilha não é de um item desta lista; vazio, das que são. */
    deFora?: (
      cabecalhos: readonly string[],
      linhas: readonly (readonly string[])[],
    ) => (celulas: readonly string[]) => string
  }
}

/** Uma pergunta como a área a escreve: o setor vem do grupo. */
export type PerguntaDaArea = Omit<PerguntaDaImplantacao, 'setor'>

export type ValorGravado = string | number | boolean | readonly string[]
export type Valores<V extends ValorGravado = ValorGravado> = Readonly<Partial<Record<string, V>>>

export interface ItemDaResposta<V extends ValorGravado = ValorGravado> {
  _id: string
  valores: Valores<V>
}

/** Como fica guardada; no rascunho (`RascunhoDaResposta`) todo valor é o texto digitado. */
export type RespostaDaImplantacao<V extends ValorGravado = ValorGravado> =
  | { forma: 'unica'; valores: Valores<V> }
  | { forma: 'lista'; itens: readonly ItemDaResposta<V>[] }
  | { forma: 'porEmpresa'; porEmpresa: Readonly<Record<string, Valores<V>>> }

export type RascunhoDaResposta = RespostaDaImplantacao<string>

export interface RespostaGravada {
  /** Nulo quando foi apagada. */
  valor: RespostaDaImplantacao | null
  naoSei: boolean
  nota: string
  /** Cresce a cada vez que se salva; 0 é nunca. */
  versao: number
  em: string
  /** Como o console a lê. */
  por?: { nome: string }
  /** Como a página de quem responde a recebe. */
  porNome?: string
}
