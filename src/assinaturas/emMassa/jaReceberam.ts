import type { Dia } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { normalizarTexto } from '@/data/texto/basico'
import { preencherCamposDoTexto } from '../campos/camposDoTexto'
import { chavesDaPessoa, estaNaLixeira } from '../envelope/guarda'
import { assinaPelaEmpresa, EM_ANDAMENTO, participantes, situacaoAtual } from '../envelope/situacao'
import type { Envelope } from '../tipos'
import type { ConferenciaDoDestinatario } from './conferirDestinatarios'

const comoSeCompara = (titulo: string | undefined): string => normalizarTexto(titulo).trim()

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
  const hoje: Dia = diaNoFuso(agora)
  const recebidos = new Map<string, Envelope>()
  for (const envelope of documentos) {
    const situacao = situacaoAtual(envelope, agora)
    const vale = EM_ANDAMENTO.has(situacao) || (situacao === 'concluido' && diaNoFuso(envelope.criadoEm) === hoje)
    if (!vale || estaNaLixeira(envelope)) continue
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
