/*
 * Defines the stored transfer between companies and decides whether it can still be undone. Events
 * are tied to a transfer either by the ids saved on its two sides or by what they contain, and
 * podeDesfazerTransferencia builds on that match: an event held by the government or on its way
 * blocks the undo, while those still disposable are returned for the caller to discard. Nothing
 * here reads or writes the database. The same module words the refusals and the status text of
 * each side.
 */
import { aindaSeDescarta } from '@/cadastro/esocial/situacoes'
import type { EsocialDaFicha } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import type { SituacaoDoEventoEsocial } from '../../tipos'
import { situacoesDoEvento } from '../../vocabulario'
import { MOTIVO_DA_TRANSFERENCIA } from '../desligamento/desligamento'
import { type EventoDaPessoa, NO_GOVERNO_OU_A_CAMINHO } from '../vinculo'

export interface LadoDaTransferencia {
  eventoId?: string
  /**
   * 'desligado' and 'nao_gerado' mean there is no event behind this side; the remaining values are
   * the event's own situation when the side was produced.
   */
  situacao: 'desligado' | 'nao_gerado' | SituacaoDoEventoEsocial
  motivo?: string
}

/** Coleção `esocial_transferencias`. Só o servidor a grava. */
export interface TransferenciaEntreEmpresas {
  id: string
  funcionarioId: string
  situacao: 'feita' | 'desfeita'
  empresaOrigemId: string
  empresaDestinoId: string
  /**
   * The last day at the origin. dtTransf is the day right after it, and each is used to recognise
   * one side's event.
   */
  ultimoDiaNaOrigem: Dia
  dtTransf: Dia
  /** Da matriz a uma filial, ou o contrário: sem os eventos dos dois lados. */
  mesmoEmpregador?: boolean
  esocialOrigem?: LadoDaTransferencia
  esocialDestino?: LadoDaTransferencia
  /** Os afastamentos que passam dela e que o RH diz já ter informado ao governo. */
  afastamentosInformados?: readonly string[]
  /** O que volta à ficha se a transferência for desfeita. */
  fichaAntes: Pick<EsocialDaFicha, 'transferencia' | 'admissaoNoGoverno'> & { transferenciaId?: string }
  feitaEm: string
  feitaPor: string
}

/**
 * Code and company must match in either case. Beyond that, a saved id is enough, and so is the
 * content, which also finds an event whose id never reached the transfer: for instance, an S-2299
 * at the origin with the transfer's reason and a dtDeslig of 2024-03-31 when that was the last day
 * there.
 */
export function eventosDaTransferencia(registro: TransferenciaEntreEmpresas, eventos: readonly EventoDaPessoa[]) {
  const ids = [registro.esocialOrigem?.eventoId, registro.esocialDestino?.eventoId]
  const de = (codigo: string, empresaId: string, ehDela: (entrada: EventoDaPessoa['entrada']) => boolean) =>
    eventos.filter(e => e.codigo === codigo && e.empresaId === empresaId && (ids.includes(e.id) || ehDela(e.entrada)))
  return {
    origem: de(
      'S-2299',
      registro.empresaOrigemId,
      entrada =>
        entrada?.transferenciaId === registro.id ||
        (entrada?.mtvDeslig === MOTIVO_DA_TRANSFERENCIA && entrada.dtDeslig === registro.ultimoDiaNaOrigem),
    ),
    destino: de('S-2200', registro.empresaDestinoId, entrada => entrada?.sucessao?.dtTransf === registro.dtTransf),
  }
}

const ONDE = { producao: '', falso: ' (no ambiente de ensaio)', restrita: ' (no ambiente de teste)' }

/**
 * An event without an environment is treated as production, which adds no suffix to the sentence.
 * An accepted event needs an exclusion, destination before origin; in the other situations the
 * advice is to wait or discard.
 */
function travaDoEvento({ codigo, situacao, ambiente = 'producao' }: EventoDaPessoa): string {
  const qual =
    codigo === 'S-2299'
      ? 'o desligamento por transferência (S-2299) da origem'
      : 'a admissão por transferência (S-2200) do destino'
  const caminho =
    situacao === 'aceito'
      ? 'O caminho é excluir no eSocial (S-3000, na Central → detalhe do evento): primeiro a admissão no destino, depois o desligamento na origem; aí a transferência se desfaz aqui.'
      : 'Espere o retorno do governo (ou descarte o evento, se ainda não foi enviado) e tente de novo.'
  return `Não dá para desfazer: ${qual} está ${situacoesDoEvento[situacao].rotulo}${ONDE[ambiente]}. ${caminho}`
}

interface PedidoDeDesfazer {
  registro: TransferenciaEntreEmpresas | null | undefined
  fichaEmpresaId?: string | null
  fichaTransferenciaId?: string | null
  eventos: readonly EventoDaPessoa[]
}

/**
 * The casts give a refusal the same shape as an approval, so callers can read porque and
 * descartaveis without first testing pode.
 */
const nao = (porque: string) => ({ pode: false, porque: porque as string | null, descartaveis: [] as EventoDaPessoa[] })

export function podeDesfazerTransferencia({
  registro,
  fichaEmpresaId,
  fichaTransferenciaId,
  eventos,
}: PedidoDeDesfazer) {
  // The order of these tests decides which message the person sees, from a missing transfer to a
  // record that has since moved on.
  if (!registro) return nao('Não há transferência registrada para esta pessoa.')
  if (registro.situacao !== 'feita') return nao('Esta transferência já foi desfeita.')
  // The comparison is skipped when the company is not given, and the same goes for the transfer id
  // below; a missing value does not block the undo.
  if (fichaEmpresaId && fichaEmpresaId !== registro.empresaDestinoId)
    return nao(
      'A ficha não está mais na empresa de destino desta transferência (alguém a mudou depois): desfazer agora devolveria uma ficha que já é outra. Confira a ficha.',
    )
  if (fichaTransferenciaId && fichaTransferenciaId !== registro.id)
    return nao('A ficha tem outra transferência mais nova: desfaça aquela primeiro.')
  // O que se preparou na filial continua a ser do mesmo vínculo, e segue a ficha.
  if (registro.mesmoEmpregador) return { pode: true, porque: null, descartaveis: [] }
  const dela = Object.values(eventosDaTransferencia(registro, eventos)).flat()
  // One such event on either side is enough to refuse. Being in doubt also blocks, even for a
  // situation outside the list, unless the event was cancelled.
  const segura = dela.find(
    ({ situacao, emDuvida }) => NO_GOVERNO_OU_A_CAMINHO.includes(situacao) || (emDuvida && situacao !== 'cancelado'),
  )
  if (segura) return nao(travaDoEvento(segura))
  // O que se preparou no destino depois da chegada também já não tem de quem falar.
  const depois = eventos.filter(
    ({ empresaId, criadoEm = '' }) => empresaId === registro.empresaDestinoId && criadoEm >= registro.feitaEm,
  )
  // An admission drafted at the destination can be in both lists. They are filtered from the same
  // array, so the Set sees one object and keeps it once. Events in doubt are left alone, since
  // those prepared later did not go through the block above.
  const descartaveis = [...new Set([...dela, ...depois])].filter(evento => aindaSeDescarta(evento) && !evento.emDuvida)
  return { pode: true, porque: null, descartaveis }
}

/**
 * A given event takes precedence over what the transfer stored, because it carries its own current
 * situation. The closing sentence is reached when the side does have an event but none was passed
 * in.
 */
export function textoDoLadoDaTransferencia(
  lado: LadoDaTransferencia | null | undefined,
  evento: EventoDaPessoa | null | undefined,
  codigo: string,
): string {
  // A situation missing from the vocabulary is shown by its raw value.
  if (evento) return `${codigo} ${situacoesDoEvento[evento.situacao]?.rotulo.toLowerCase() ?? evento.situacao}`
  if (!lado) return 'ainda sem resposta'
  if (lado.situacao === 'desligado') return 'eSocial desligado nesta empresa — nada foi ao governo por aqui'
  if (lado.situacao === 'nao_gerado') return `o ${codigo} não foi gerado: ${lado.motivo || 'motivo não informado'}`
  return `${codigo} em rascunho na Central`
}
