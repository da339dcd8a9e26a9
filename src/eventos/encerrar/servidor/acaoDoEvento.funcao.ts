/*
 * Changes the state of one event, or deletes it, inside a single database transaction, and answers
 * with the sentence to show. The request's `acao` first picks the right that is needed, then the
 * event and its presences are loaded, and `agir` hands them to the branch for that action. A
 * branch makes its refusals before its first write, and returns the sentence plus whichever parts
 * of the night it changed. Those parts, laid over the loaded night, give the before and after from
 * which the money warnings are worked out and appended.
 */
import { ErroDaNuvem, recusarSe } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import { umId } from '@/data/servidor/umId'
import { emLista, pluralizar } from '@/data/texto/basico'
import { primeiroErro } from '@/data/ui/formulario/errosPorCampo'
import { atorPode, temPapel } from '@/sessao/permissoes/ator'
import { cuidaDaAgenda } from '../../direitos'
import { momentoDaNoite } from '../../lancar/foraDaHora'
import { avisosDoDinheiro } from '../../livros/servidor/avisosDoDinheiro'
import { equipeNasVagas } from '../../noite/contasDaNoite'
import { dispensouAEquipe } from '../../noite/horasDaNoite'
import { gravarNoite, type NoiteNaMesa, porANoiteNaMesa } from '../../noite/servidor/noiteNaMesa'
import { mudarPresenca } from '../../noite/servidor/presencasDaNoite'
import type { Evento } from '../../tipos'
import {
  cancelar,
  encerrar,
  errosDoEncerramento,
  impedimentoDeReativar,
  reativar,
  saiuOuVaiParaOBanco,
  semSaida,
  voltarComoEstava,
} from '../transicoes'
import { apagarRegistrosDaNoite, lerRegistrosDaNoite, resumoDosRegistros, temHistoria } from './registrosDaNoite'

/**
 * Only the length is limited here. A blank text passes the schema, so the branches that need a
 * reason trim it and refuse it themselves.
 */
const motivo = z.string().max(500)

/**
 * `presencas` defaults to 0, so a deletion that doesn't say how many presences were on screen is
 * refused as soon as the event has one.
 */
const acao = z.discriminatedUnion('acao', [
  z.object({ acao: z.literal('encerrar'), motivo, justificativa: motivo }),
  z.object({ acao: z.literal('reativar'), motivo }),
  z.object({ acao: z.literal('cancelar'), motivo }),
  z.object({ acao: z.literal('reabrirEscala'), motivo }),
  /** Responde o que, além das presenças, sairia com a noite. */
  z.object({ acao: z.literal('antesDeExcluir') }),
  /** Com as presenças que a página mostrava a quem confirmou. */
  z.object({ acao: z.literal('excluir'), presencas: z.int().min(0).default(0) }),
])

/**
 * `ato` is built once per request in `executar`, so the event and the presences changed together
 * carry the same name and the same instant.
 */
interface Noite extends NoiteNaMesa {
  ato: { por: string; em: string; motivo: string }
}

/** O que dizer, e a noite como fica. */
type Feito = { frase: string } & Partial<Pick<NoiteNaMesa, 'evento' | 'presencas'>>

/**
 * Once the night counts as over nobody is still to come, so the list is empty whatever people had
 * answered. `agora` is the ISO instant of the act, parsed here to milliseconds.
 */
const confirmadosQueAindaVem = (evento: Evento, agora: string): string[] =>
  momentoDaNoite(evento, Date.parse(agora)) === 'depois'
    ? []
    : equipeNasVagas(evento).flatMap(({ confirmacao, nome }) => (confirmacao === 'confirmado' ? nome : []))

/** Ninguém lhes escreve por si: quem não abrir o convite outra vez vai até à porta, ou fica em casa. */
function quemAindaVem(evento: Evento, agora: string): string {
  const { length } = confirmadosQueAindaVem(evento, agora)
  return length ? ` Avise a equipe: ${length} já tinham confirmado.` : ''
}

/** Com a noite somem os nomes da equipe: dizem-se todos. A quem ela já se cancelou, já se avisou. */
function quemFicaSemANoite(evento: Evento, agora: string): string {
  // For a cancelled event, or one whose team was already dismissed, the list is left empty so that
  // nobody is warned twice.
  const jaSabem = evento.status === 'Cancelado' || dispensouAEquipe(evento)
  const nomes = jaSabem ? [] : confirmadosQueAindaVem(evento, agora)
  return nomes.length ? ` Avise quem já tinha confirmado: ${emLista(nomes)}.` : ''
}

function encerrarNoite(
  { t, ator, evento, presencas, ato }: Noite,
  pedido: { motivo: string; justificativa: string },
): Feito {
  // Taken before any presence is changed: after the loop below these same people would no longer
  // count as lacking an exit, and both the number and the ids kept on the event come from this
  // list.
  const abertas = presencas.filter(semSaida)
  recusarSe(primeiroErro(errosDoEncerramento(evento, abertas.length, pedido)))
  const porque = pedido.justificativa.trim()
  // Each missing exit gets a justification, not an invented time: `saidaEm` isn't touched. With no
  // open presence the loop does nothing and the justification text goes unused.
  for (const presenca of abertas)
    mudarPresenca(t, ator, presenca, {
      saidaJustificada: porque,
      saidaJustificadaPor: ato.por,
      saidaJustificadaEm: ato.em,
    })
  const encerrada = encerrar(evento, abertas, ato)
  gravarNoite(t, ator, evento, encerrada)
  const frase = abertas.length
    ? `Evento encerrado — ${abertas.length} saída(s) ficaram JUSTIFICADAS e sinalizadas no relatório.`
    : 'Evento encerrado com todas as saídas registradas.'
  // The dismissal is judged on the closed event, while the people to warn are counted on the event
  // as it was before closing.
  const aQuem = dispensouAEquipe(encerrada) ? quemAindaVem(evento, ato.em) : ''
  return { frase: frase + aQuem, evento: encerrada }
}

function reativarNoite({ t, ator, evento, presencas, ato }: Noite): Feito {
  const cancelado = evento.status === 'Cancelado'
  // For an event that isn't cancelled the impediment is a refusal. For a cancelled one it only
  // chooses the way back: closed again if signed or invoiced, otherwise open.
  const impedimento = impedimentoDeReativar(evento)
  recusarSe(!cancelado && impedimento)
  recusarSe(!evento.encerradoEm && !cancelado && 'Este evento já está aberto.')
  recusarSe(!ato.motivo.trim() && 'Escreva o motivo da reativação — fica registrado no evento.')
  // Presences are left alone on this path, because the night returns closed and the exits
  // justified at closing must stay justified.
  if (impedimento) {
    const voltou = voltarComoEstava(evento, ato)
    gravarNoite(t, ator, evento, voltou)
    return {
      frase: 'O cancelamento foi desfeito: o evento voltou ENCERRADO, com o termo e a fatura que tinha.',
      evento: voltou,
    }
  }
  // Only the justifications written by the closing are cleared; one given to a presence in another
  // way stays. An event without the list gives an empty set, so nothing is cleared.
  const doEncerramento = new Set(evento.saidasJustificadasNoEncerramento)
  for (const presenca of presencas.filter(p => doEncerramento.has(p.id)))
    mudarPresenca(t, ator, presenca, {
      saidaJustificada: null,
      saidaJustificadaPor: null,
      saidaJustificadaEm: null,
    })
  const aberta = reativar(evento, ato)
  gravarNoite(t, ator, evento, aberta)
  const frase = 'Evento REABERTO — check-ins e encerramento voltam a funcionar. A reativação ficou registrada.'
  // A cancelled event counts here as well, since those who had confirmed may have been told not to
  // come.
  const aQuem = cancelado || dispensouAEquipe(evento) ? quemAindaVem(evento, ato.em) : ''
  return { frase: frase + aQuem, evento: aberta }
}

function cancelarNoite({ t, ator, evento, presencas, ato }: Noite): Feito {
  recusarSe(!ato.motivo.trim() && 'Escreva o motivo do cancelamento — fica registrado.')
  // A second cancellation would overwrite the date, name and reason of the first, because
  // `cancelar` replaces those three fields.
  recusarSe(evento.status === 'Cancelado' && 'Este evento já está cancelado.')
  const cancelada = cancelar(evento, ato)
  gravarNoite(t, ator, evento, cancelada)
  // Only payments still in a remittance count, as they may yet go out. Those already paid are not
  // mentioned, though `excluirNoite` refuses for both.
  const noBanco = presencas.filter(p => p.pagamento === 'em_remessa').length
  const aindaCorre = [
    evento.faturamentoAuto?.gerada && `a fatura ${evento.faturamentoAuto.numero ?? ''} ainda o cobra`,
    noBanco &&
      pluralizar(
        noBanco,
        'diária está numa remessa e ainda pode ser paga',
        'diárias estão numa remessa e ainda podem ser pagas',
      ),
  ].filter(Boolean)
  // One pending item ends the sentence with "cancele-a", two with "cancele-as". A zero count or an
  // absent invoice has already been dropped by the Boolean filter.
  const frase = aindaCorre.length
    ? `Evento cancelado, mas ${aindaCorre.join(' e ')}: cancele-${aindaCorre.length > 1 ? 'as' : 'a'} no Financeiro dos Eventos.`
    : 'Evento cancelado — saiu do faturamento e do pagamento; o histórico continua lá.'
  return { frase: frase + quemAindaVem(evento, ato.em), evento: cancelada }
}

function reabrirEscala({ t, ator, evento, ato }: Noite): Feito {
  // Trimmed before measuring, so " a " counts as one character and is refused.
  const motivo = ato.motivo.trim()
  recusarSe(motivo.length < 2 && 'Escreva o motivo da reabertura.')
  gravarNoite(t, ator, evento, { ...evento, escalaFechadaEm: null, escalaReabertaMotivo: motivo })
  return { frase: 'Escala reaberta — o motivo ficou registrado no evento.' }
}

/** O que se guarda da noite, para quem a pode apagar. */
async function lerOQueSairia({ t, ator, evento, presencas }: Noite) {
  // Both the preview and the deletion pass through here, so someone who may not delete is told so
  // when the window opens, not after confirming. A presence alone is enough to require an
  // administrator; without one, the kinds marked `historia` decide.
  const registros = await lerRegistrosDaNoite(t, ator.orgId, evento.id)
  const historia = presencas.length ? 'presença registrada' : temHistoria(registros) && 'registros da noite'
  if (historia && !temPapel(ator, 'Admin'))
    throw new ErroDaNuvem('permission-denied', `Só um administrador pode apagar evento com ${historia}.`)
  return registros
}

async function excluirNoite(noite: Noite, vistas: number): Promise<Feito> {
  // `vistas` is the number of presences the person saw when confirming. With 4 present and 3 seen
  // the deletion is refused; with 3 present and 4 seen it goes on, since nothing unseen would be
  // lost.
  const { t, raiz, ator, evento, presencas, ato } = noite
  const noBanco = presencas.filter(saiuOuVaiParaOBanco).length
  recusarSe(
    noBanco > 0 && `${noBanco} diária(s) já foram pagas ou estão numa remessa do banco — cancele a remessa antes.`,
  )
  recusarSe(!!evento.faturamentoAuto?.gerada && 'Este evento já tem FATURA gerada — cancele a fatura antes de excluir.')
  const registros = await lerOQueSairia(noite)
  recusarSe(
    presencas.length > vistas &&
      `Este evento tem ${presencas.length} presença(s), e esta janela mostrava ${vistas}: abra-a de novo e confira antes de excluir.`,
  )
  // Linked records go together with the event: they are found by its id, and nobody could reach
  // them from the event afterwards.
  apagarRegistrosDaNoite(t, ator.orgId, registros)
  for (const { id } of presencas) t.apagar(`${raiz}/eventos_presencas/${id}`)
  t.apagar(`${raiz}/eventos/${evento.id}`).apagar(`${raiz}/eventos_valores/${evento.id}`)
  // The whole event is copied into the trail, as its own document is being deleted in the same
  // transaction.
  anotarNaTrilha(t, ator, {
    acao: 'exclusao',
    colecao: 'eventos',
    docId: evento.id,
    antes: { ...evento },
    depois: null,
  })
  const frase = presencas.length ? `Evento e ${presencas.length} presença(s) excluídos.` : 'Evento excluído.'
  // The empty list tells the money comparison in `executar` that no presence is left.
  return { frase: frase + quemFicaSemANoite(evento, ato.em), presencas: [] }
}

async function agir(noite: Noite, pedido: z.infer<typeof acao>): Promise<Feito> {
  switch (pedido.acao) {
    case 'encerrar':
      return encerrarNoite(noite, pedido)
    case 'reativar':
      return reativarNoite(noite)
    case 'cancelar':
      return cancelarNoite(noite)
    case 'reabrirEscala':
      return reabrirEscala(noite)
    case 'antesDeExcluir':
      return { frase: resumoDosRegistros(await lerOQueSairia(noite)) }
    case 'excluir':
      return excluirNoite(noite, pedido.presencas)
  }
}

/** Quem só pode excluir não muda a noite, e quem só a muda não a exclui. */
const direitoPara = (oQue: z.infer<typeof acao>['acao']): 'editar' | 'excluir' =>
  oQue === 'excluir' || oQue === 'antesDeExcluir' ? 'excluir' : 'editar'

/** O que muda o estado de uma noite; a resposta é a frase a dizer. */
export default funcao({
  entrada: z.object({ eventoId: umId, pedido: acao }),
  quem: cuidaDaAgenda,
  executar: ({ eventoId, pedido }, { banco, ator }): Promise<string> =>
    banco.transacao(async t => {
      // Checked before the event is read, so a refused person learns nothing about it, not even
      // whether it exists.
      if (!atorPode(ator, direitoPara(pedido.acao)))
        throw new ErroDaNuvem('permission-denied', 'Seu acesso não permite isto.')
      const mesa = await porANoiteNaMesa(t, ator, eventoId)
      // Actions without a reason, such as the deletion, get an empty one.
      const ato = { por: ator.nome, em: mesa.agora, motivo: 'motivo' in pedido ? pedido.motivo : '' }
      // Whatever the branch doesn't return keeps its loaded value in the comparison: reopening the
      // roster returns only a sentence, so both sides are equal.
      const { frase, ...fica } = await agir({ ...mesa, ato }, pedido)
      return frase + (await avisosDoDinheiro(mesa, [{ era: mesa, fica: { ...mesa, ...fica } }]))
    }),
})
