import { diaNoFuso } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { normalizarTexto } from '@/data/texto/basico'
import { preencherCamposDoTexto } from '../campos/camposDoTexto'
import { chavesDaPessoa, estaNaLixeira } from '../envelope/guarda'
import { assinaPelaEmpresa, EM_ANDAMENTO, participantes, situacaoAtual } from '../envelope/situacao'
import type { Envelope } from '../tipos'
import type { ConferenciaDoDestinatario } from './conferirDestinatarios'

const comoSeCompara = (titulo: string | undefined): string => normalizarTexto(titulo).trim()

/** Espera resposta, ou teve-a hoje. De um que se cancelou ou recusou, a pessoa pode receber outro. */
export function aindaServe(envelope: Envelope, agora: string): boolean {
  const situacao = situacaoAtual(envelope, agora)
  const acabouHoje = situacao === 'concluido' && diaNoFuso(envelope.criadoEm) === diaNoFuso(agora)
  return (EM_ANDAMENTO.has(situacao) || acabouHoje) && !estaNaLixeira(envelope)
}

/**
 * Quem já recebeu este documento hoje, ou ainda não o respondeu. Um lote que parou no meio refaz-se inteiro, e só recebem os
 * que faltavam: nem quem recarregou a página nem um colega manda a mesma coisa duas vezes.
 */
export function separarQuemJaRecebeu(
  conferidos: readonly ConferenciaDoDestinatario[],
  titulo: string,
  documentos: readonly Envelope[],
  agora: string,
): ConferenciaDoDestinatario[] {
  const recebidos = new Map<string, Envelope>()
  for (const envelope of documentos) {
    if (!aindaServe(envelope, agora)) continue
    for (const pessoa of participantes(envelope).filter(quem => !assinaPelaEmpresa(quem)))
      for (const chave of chavesDaPessoa(pessoa)) recebidos.set(`${chave}|${comoSeCompara(envelope.titulo)}`, envelope)
  }
  return conferidos.map(conferido => {
    const dele = comoSeCompara(preencherCamposDoTexto(titulo, conferido.valores).texto)
    const anterior = chavesDaPessoa(conferido.destinatario.pessoa)
      .map(chave => recebidos.get(`${chave}|${dele}`))
      .find(Boolean)
    if (!anterior) return conferido
    const problema = `já recebeu este documento em ${diaBr(anterior.criadoEm)}`
    return { ...conferido, ok: false, problemas: [...conferido.problemas, problema] }
  })
}
