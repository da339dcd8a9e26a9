import { diaNoFuso } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { normalizarTexto } from '@/data/texto/basico'
import { preencherCamposDoTexto } from '../campos/camposDoTexto'
import { chavesDaPessoa, estaNaLixeira, saoAMesma } from '../envelope/guarda'
import { assinaPelaEmpresa, EM_ANDAMENTO, participantes, situacaoAtual } from '../envelope/situacao'
import type { Envelope, Signatario } from '../tipos'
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
  const recebidos = new Map<string, { quem: Signatario; envelope: Envelope }[]>()
  for (const envelope of documentos) {
    if (!aindaServe(envelope, agora)) continue
    for (const quem of participantes(envelope).filter(quem => !assinaPelaEmpresa(quem)))
      for (const chave of chavesDaPessoa(quem)) {
        const comTitulo = `${chave}|${comoSeCompara(envelope.titulo)}`
        const outros = recebidos.get(comTitulo)
        if (outros) outros.push({ quem, envelope })
        else recebidos.set(comTitulo, [{ quem, envelope }])
      }
  }
  return conferidos.map(conferido => {
    const dele = comoSeCompara(preencherCamposDoTexto(titulo, conferido.valores).texto)
    const { pessoa } = conferido.destinatario
    const anterior = chavesDaPessoa(pessoa)
      .flatMap(chave => recebidos.get(`${chave}|${dele}`) ?? [])
      // Um casal com o mesmo e-mail são duas pessoas.
      .find(({ quem }) => saoAMesma(quem, pessoa))?.envelope
    if (!anterior) return conferido
    const problema = `já recebeu este documento em ${diaBr(anterior.criadoEm)}`
    return { ...conferido, ok: false, problemas: [...conferido.problemas, problema] }
  })
}
