import { ORIGEM_DA_PONTE } from '@/data/lancamentos/despesa'

export const CATEGORIAS_DA_PONTE = {
  salario: 'cus-salario',
  encargos: 'cus-encargos',
  provisoes: 'cus-provisoes',
  vt: 'cus-vt',
  vr: 'cus-vr',
  beneficios: 'cus-saude',
} as const

const { salario, encargos, provisoes, vt, vr } = CATEGORIAS_DA_PONTE

export const CATEGORIAS_DA_FOLHA: ReadonlySet<string> = new Set([salario, encargos, provisoes, vt, vr])

/** Quem não tem posto entra inteiro numa linha só, de estrutura. */
export const CATEGORIA_DA_FOLHA_SEM_POSTO = 'des-admin'

/** As linhas que mudam quando é um pedido de compra que paga o vale: o desconto do empregado está na do salário. */
export const CATEGORIAS_COM_VALE: ReadonlySet<string | undefined> = new Set([
  vt,
  vr,
  salario,
  CATEGORIA_DA_FOLHA_SEM_POSTO,
])

export const ROTULOS_DAS_CATEGORIAS_DA_PONTE: Readonly<Record<string, string>> = {
  [CATEGORIAS_DA_PONTE.salario]: 'Salários',
  [CATEGORIAS_DA_PONTE.encargos]: 'Encargos',
  [CATEGORIAS_DA_PONTE.provisoes]: 'Provisões',
  [CATEGORIAS_DA_PONTE.vt]: 'Vale-transporte',
  [CATEGORIAS_DA_PONTE.vr]: 'Vale-refeição e alimentação',
  [CATEGORIAS_DA_PONTE.beneficios]: 'Outros benefícios',
  [CATEGORIA_DA_FOLHA_SEM_POSTO]: 'Folha',
}

export const ehProvisaoDaFolha = ({ categoriaId, origem }: { categoriaId?: string; origem?: string }): boolean =>
  origem === ORIGEM_DA_PONTE && categoriaId === CATEGORIAS_DA_PONTE.provisoes
