import { type AreaDoCartao, GrupoDeCartoes } from '../quadro/cartao'
import { catalogoDoPainel } from '../quadro/catalogo'

interface TelaDoModelo {
  nome: string
  /** Ids do catálogo. */
  blocos: readonly string[]
}

/** Um painel pronto, oferecido a quem cria um. */
export interface ModeloDeTv {
  id: string
  nome: string
  telas: readonly TelaDoModelo[]
}

/** Mais do que isto não se lê do outro lado da sala. */
const BLOCOS_POR_TELA = 6

const telaDaArea = (area: AreaDoCartao): TelaDoModelo => ({
  nome: GrupoDeCartoes[area],
  blocos: catalogoDoPainel
    .filter(cartao => cartao.area === area && cartao.padraoLigado && cartao.formato !== 'faixa')
    .slice(0, BLOCOS_POR_TELA)
    .map(({ id }) => id),
})

const modelo = (id: string, nome: string, ...areas: readonly AreaDoCartao[]): ModeloDeTv => ({
  id,
  nome,
  telas: areas.map(telaDaArea),
})

/** O primeiro é também o que a televisão mostra antes de alguém montar um painel. */
export const modelosDeTv: readonly ModeloDeTv[] = [
  modelo('operacao', 'Operação do dia', 'operacao', 'ponto', 'rondas'),
  modelo('pessoas', 'Departamento pessoal', 'ponto', 'dp'),
  modelo('diretoria', 'Diretoria', 'operacao', 'financeiro', 'eventos'),
  modelo('base', 'Base operacional', 'rondas', 'frota', 'patrimonio'),
]
