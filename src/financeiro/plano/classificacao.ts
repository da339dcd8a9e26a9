import { ehMes, type Mes } from '@/data/calendario/dias'
import type { Despesa } from '@/data/lancamentos/despesa'
import { paraComparar } from '@/data/texto/basico'
import { lembrando } from '@/data/texto/lembrando'
import { inteiro } from '@/data/texto/numeros'
import { type CategoriaFinanceira, type GrupoDeCategoria, planoDeContasPadrao, planoOuPadrao } from './planoDeContas'

const mesDoTexto = lembrando((texto): Mes => {
  const mes = texto
    .trim()
    .replace(/^\d{2}\/(\d{2})\/(\d{4})/, '$2-$1')
    .slice(0, 7)
  return ehMes(mes) ? mes : ''
})

/** De "AAAA-MM", "AAAA-MM-DD…" ou "DD/MM/AAAA"; vazio quando o texto não diz um mês. */
export const mesDaData = (texto: unknown): Mes => mesDoTexto(String(texto ?? ''))

const APELIDOS: Record<string, string[]> = {
  'cus-salario': ['salário', 'salários', 'folha', 'folha de pagamento', 'pessoal'],
  'cus-encargos': ['encargos', 'fgts', 'inss'],
  'cus-vt': ['vt'],
  'cus-vr': ['vr', 'va', 'vale-refeição', 'vale-alimentação', 'alimentação'],
  'cus-saude': ['plano de saúde'],
  'cus-uniforme': ['uniforme'],
  'cus-epi': ['epi', 'epis'],
  'cus-material': ['material', 'materiais', 'material de limpeza'],
  'cus-exames': ['exames', 'treinamento', 'treinamentos'],
  'des-aluguel': ['aluguel', 'condomínio'],
  'des-utilidades': ['energia', 'energia elétrica', 'luz', 'água', 'internet', 'telefone'],
  'des-contabil': ['contabilidade', 'contador'],
  'des-juridico': ['advogado'],
  'des-sistemas': ['sistemas', 'software', 'tecnologia'],
  'des-veiculos': ['combustível', 'veículos', 'frota'],
  'des-tributos': ['impostos', 'tributos'],
  'des-bancarias': ['tarifas', 'tarifa bancária'],
  'des-comissoes': ['comissão', 'comissões'],
  'des-prolabore': ['pró-labore'],
  'des-outras': ['outros', 'outras', 'diversos'],
}

const POR_TEXTO = new Map([
  ...Object.entries(APELIDOS).flatMap(([id, textos]) => textos.map(texto => [paraComparar(texto), id] as const)),
  ...planoDeContasPadrao.map(({ id, nome }) => [paraComparar(nome), id] as const),
])

/** Só o texto inteiro: "aluguel de veículos" não é aluguel, e fica para alguém classificar. */
export const categoriaDoTextoLegado = (texto: string | null | undefined): string | undefined =>
  texto ? POR_TEXTO.get(paraComparar(texto)) : undefined

export const ehUsoDaProvisao = ({ usoDaProvisao }: Pick<Despesa, 'usoDaProvisao'>): boolean => usoDaProvisao === true

/** Vazia quando nem o id nem o texto antigo dizem qual é. */
export const categoriaDaLinha = (linha: Pick<Despesa, 'categoriaId' | 'categoria' | 'categoriaLegado'>): string =>
  linha.categoriaId || categoriaDoTextoLegado(linha.categoria || linha.categoriaLegado) || ''

/** A fatura sem categoria, ou com uma que não é de receita, conta como contrato. */
export const categoriaDaReceita = (propria: CategoriaFinanceira | undefined): string =>
  propria?.grupo === 'receita-operacional' ? propria.id : 'rec-contrato'

export interface Classificacao {
  /** O da competência; vazio quando ela não se lê. */
  mes: Mes
  categoriaId: string
  /** Ausente quando o plano não a tem. */
  categoria?: CategoriaFinanceira
  grupo: GrupoDeCategoria
  gastoOperacional: boolean
  centavos: number
}

/** A mesma leitura para todo relatório, de uma linha que já passou por `abrirRateios`. */
export function classificador(categorias?: readonly CategoriaFinanceira[]): (linha: Despesa) => Classificacao {
  const porId = new Map(planoOuPadrao(categorias).map(categoria => [categoria.id, categoria]))
  return linha => {
    const categoriaId = categoriaDaLinha(linha)
    const categoria = porId.get(categoriaId)
    const grupo = categoria?.grupo ?? 'despesa-operacional'
    const ehGasto = grupo === 'custo-operacional' || grupo === 'despesa-operacional'
    return {
      mes: mesDaData(linha.dataCompetencia),
      categoriaId,
      categoria,
      grupo,
      gastoOperacional: ehGasto && linha.status !== 'Cancelada' && !ehUsoDaProvisao(linha),
      centavos: inteiro(linha.valorCentavos),
    }
  }
}
