/*
 * Tries to create the S-2299 draft right after a person is terminated, without letting an eSocial
 * refusal undo the termination. Refusals come back as pending items for the screen, and any other
 * error is passed on. An empty list means there was nothing to report.
 */
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { type PendenciaDoEvento, RecusaDoEsocial } from '@/cadastro/esocial/pendencia'
import type { Funcionario } from '@/cadastro/tipos'
import { vaiAoEsocial } from '../../../admissao/categoria'
import { referenciaDaPessoa } from '../../../admissao/contrato'
import { tentarSozinho } from '../../../admissao/servidor/porContaPropria'
import { naMesa } from '../../../eventos/servidor/mesa'
import { conferirQuePodeSeguir, nomeDoEvento } from '../../../eventos/servidor/pedidoSobreEvento'
import { gerarRascunho } from '../../../eventos/servidor/rascunhos'
import { localDaCorrecao } from '../../../montagem/local'

/**
 * Marked as attention, not as a block, since the termination stands without the event.
 */
const semRascunho = (porque: string): PendenciaDoEvento => ({
  chave: 'desligamento.sem_rascunho',
  gravidade: 'atencao',
  oQueFalta: `O rascunho do S-2299 não foi criado. ${porque}`,
  onde: localDaCorrecao.central('pessoas'),
})

/**
 * The general reason goes first, followed by the detailed items of the refusal.
 */
const oQueImpediu = (recusa: RecusaDoEsocial) => [semRascunho(recusa.message), ...recusa.pendencias]

/** O desligamento vale mesmo que o evento não se deixe montar: o que falta volta como pendência. */
export async function rascunharDesligamento(contexto: Contexto, ficha: Funcionario): Promise<PendenciaDoEvento[]> {
  const { empresaId } = ficha
  // Leaves before opening the desk: no company, or a category that does not go to eSocial, means
  // there is no event to make.
  if (!empresaId || !vaiAoEsocial(ficha)) return []
  try {
    return await naMesa(contexto, async mesa => {
      if ((await mesa.ambiente(empresaId)) === 'desligado') return []
      const pedido = { codigo: 'S-2299', empresaId, referencia: referenciaDaPessoa(ficha) }
      const rascunho = await tentarSozinho(mesa, gerarRascunho(mesa, pedido))
      // Here the refusal arrives as a returned value, not as an exception, so it has to be told
      // apart before the result is opened.
      if (rascunho instanceof RecusaDoEsocial) return oQueImpediu(rascunho)
      const { desfecho, evento } = rascunho
      // An event already in transit is not replaced; the user is told that no new draft was made.
      if (desfecho === 'a_caminho') return [semRascunho('O anterior ainda está a caminho do governo.')]
      // Runs before the log entry, so a refusal raised here leaves no record of generation and is
      // turned into pending items by the catch below.
      await conferirQuePodeSeguir(mesa, evento)
      // An existing draft that was reused is not logged as generated again.
      if (desfecho === 'criado') mesa.anotar('gerar', empresaId, nomeDoEvento(evento))
      return evento.avisos ?? []
    })
  } catch (erro) {
    // Catches refusals thrown inside the desk; a failure of another kind must not pass for a
    // missing draft.
    if (erro instanceof RecusaDoEsocial) return oQueImpediu(erro)
    throw erro
  }
}
