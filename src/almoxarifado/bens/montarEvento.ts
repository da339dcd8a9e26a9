import type { Ativo, EventoDoAtivo, LugarDoBem, TipoDeEventoDoAtivo } from '../tipos'
import type { ProvaDoMomento } from '../tiposDoMaterial'

export interface AutorDoEvento {
  uid?: string | null
  nome?: string | null
}

/** O que uma tela sabe do acontecimento; o resto vem do bem, do autor e do relógio. */
export interface DadosDoEvento extends Omit<ProvaDoMomento, 'assinadoPeloRosto'> {
  tipo: TipoDeEventoDoAtivo
  destino?: LugarDoBem | null
  condicaoDepois?: string | null
  motivo?: string | null
  observacao?: string | null
  valorCentavos?: number
  retroativo?: boolean
  assinaturaDataUrl?: string | null
  estornaEventoId?: string
  loteId?: string
  assinadoPeloRosto?: boolean
  /** Ausente ou nulo, vale o do bem. */
  clienteId?: string | null
}

const seHouver = <C extends string, V>(campo: C, valor: V | null | undefined | false | '' | 0) =>
  (valor ? { [campo]: valor } : {}) as { [K in C]?: V }

/** Todo acontecimento na vida de um bem nasce aqui. O que os dados trazem a mais não se guarda. */
export function montarEventoDoAtivo(
  ativo: Ativo,
  dados: DadosDoEvento,
  autor: AutorDoEvento | null | undefined,
  quando: string,
): Omit<EventoDoAtivo, 'id'> {
  const { posseTipo, posseId, posseNome } = ativo
  const peloRosto = dados.assinadoPeloRosto && dados.confirmacaoFacial?.resultado === 'confere'
  return {
    ativoId: ativo.id,
    patrimonio: ativo.patrimonio,
    tipo: dados.tipo,
    quando,
    registradoPorUid: autor?.uid ?? '',
    registradoPorNome: autor?.nome ?? '',
    origem: posseTipo ? { tipo: posseTipo, id: posseId ?? null, nome: posseNome ?? '' } : null,
    destino: dados.destino ?? null,
    condicaoDepois: dados.condicaoDepois ?? null,
    motivo: dados.motivo ?? null,
    observacao: dados.observacao ?? null,
    ...seHouver('valorCentavos', dados.valorCentavos),
    ...seHouver('retroativo', dados.retroativo && (true as const)),
    ...seHouver('assinaturaDataUrl', dados.assinaturaDataUrl),
    ...seHouver('estornaEventoId', dados.estornaEventoId),
    ...seHouver('loteId', dados.loteId),
    ...seHouver('confirmacaoFacial', dados.confirmacaoFacial),
    ...seHouver('fotoComprovacao', dados.fotoComprovacao),
    ...seHouver('assinadoPeloRosto', peloRosto && (true as const)),
    clienteId: dados.clienteId ?? ativo.clienteId ?? null,
  }
}
