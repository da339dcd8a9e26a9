import { diaNoFuso } from '@/data/calendario/fuso'
import { campoAutomatico } from '../campos/camposAutomaticos'
import { chavesDasCondicoes, chavesDoModelo } from '../campos/chaves'
import { camposQueFaltam } from '../campos/preencher'
import { textoLimpo, type Valores, valoresDosCadastros } from '../campos/valoresDosCadastros'
import type { AlvoDoModelo, ModeloDeDocumento } from '../modelo'

/** Coleção `documentos_emitidos`: leva a cópia do modelo, e abre sempre como saiu. */
export interface DocumentoEmitido
  extends Pick<ModeloDeDocumento, 'tipo' | 'setor' | 'titulo' | 'blocos' | 'campos' | 'rodape' | 'vias'> {
  id: string
  numero: number
  emitidoEmISO: string
  emitidoPor: { uid: string; nome: string }
  modeloId: string
  modeloNome: string
  modeloVersao: number
  empresaId: string | null
  /** Como se chamava no dia: vai no alto do papel. */
  empresa: { nome: string; cnpj: string } | null
  /** Só os campos que o modelo usa. Some quando a pessoa de quem ele fala é apagada do sistema. */
  valores?: Valores
  alvo: { tipo: AlvoDoModelo; id?: string | null; nome?: string }
  /** O que ficou por preencher à caneta, e por que se emitiu assim. */
  lacunas: string[]
  motivoDasLacunas?: string | null
}

/** O que a janela junta para um dos escolhidos, antes de haver número. */
export interface PedidoDeEmissao {
  modeloId: string
  modeloVersao: number
  empresaId: string | null
  alvo: { id: string | null; nome: string }
  valores: Valores
  motivo: string | null
}

type DaEmissao = Pick<DocumentoEmitido, 'numero' | 'emitidoEmISO' | 'emitidoPor' | 'empresa'>

/** Só os dos campos que o modelo usa, no texto ou numa condição. */
export function valoresUsados(modelo: ModeloDeDocumento, valores: Valores): Valores {
  const usadas = new Set([...chavesDoModelo(modelo), ...chavesDasCondicoes(modelo.blocos)])
  return Object.fromEntries([...usadas].map(chave => [chave, valores[chave] ?? '']).filter(([, v]) => textoLimpo(v)))
}

/** O dia, o número e quem emite são os da emissão, e não os que a janela mostrava. */
function valoresGuardados(modelo: ModeloDeDocumento, pedido: PedidoDeEmissao, emissao: DaEmissao): Valores {
  const daEmissao = valoresDosCadastros({
    hojeISO: diaNoFuso(Date.parse(emissao.emitidoEmISO)),
    numero: emissao.numero,
    emissor: emissao.emitidoPor.nome,
  })
  const perguntadas = new Set(modelo.campos.map(({ chave }) => chave))
  const doSistema = Object.entries(daEmissao).filter(
    ([chave]) => campoAutomatico(chave)?.fonte === 'Data e número' && !perguntadas.has(chave),
  )
  return valoresUsados(modelo, { ...pedido.valores, ...Object.fromEntries(doSistema) })
}

/** O mesmo registro na página, que o imprime, e no servidor, que o guarda. */
export function documentoDoPedido(
  modelo: ModeloDeDocumento,
  pedido: PedidoDeEmissao,
  emissao: DaEmissao,
): Omit<DocumentoEmitido, 'id'> & { valores: Valores } {
  const { tipo, setor, titulo, blocos, campos, rodape, vias } = modelo
  const { modeloId, modeloVersao, empresaId, alvo, motivo } = pedido
  const valores = valoresGuardados(modelo, pedido, emissao)
  const lacunas = camposQueFaltam(modelo, valores)
  return {
    ...emissao,
    modeloId,
    modeloNome: modelo.nome,
    modeloVersao,
    tipo,
    setor,
    titulo,
    blocos,
    campos,
    rodape,
    vias,
    empresaId,
    valores,
    alvo: { tipo: modelo.alvo, ...alvo },
    lacunas,
    motivoDasLacunas: lacunas.length ? motivo : null,
  }
}
