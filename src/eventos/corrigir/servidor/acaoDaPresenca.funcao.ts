/*
 * Applies one of five corrections to an event night, inside a single database transaction. The
 * exported function checks the actor's right, loads the night as a `NoiteNaMesa` and hands it to
 * the handler chosen by `acao`. A handler either throws a refusal or returns a sentence, along
 * with the parts of the night it changed. Those parts are laid over the loaded night, so that
 * `avisosDoDinheiro` can compare before and after and add its text to the sentence. Handlers
 * finish their checks before their own writes.
 */
import { ErroDaNuvem, recusa, recusarSe } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import type { Prestador } from '@/cadastro/prestador'
import { criarNaMesa } from '@/data/servidor/mesa'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import { umId } from '@/data/servidor/umId'
import { primeiroNome } from '@/data/texto/basico'
import { justificativaValida } from '@/data/texto/justificativa'
import { atorPode } from '@/sessao/permissoes/ator'
import { veValores } from '@/sessao/permissoes/direitos'
import { podeAlinhar } from '../../alinhar/alinharDiarias'
import { alinharNoite } from '../../alinhar/servidor/alinharNoite'
import { cuidaDaAgenda } from '../../direitos'
import { podeCorrigirValores } from '../../encerrar/podeCorrigirValores'
import { encerrar, encerraSozinha, NOITE_CANCELADA, semSaida } from '../../encerrar/transicoes'
import { diariaDeQuemEntra, semReservasLargadas } from '../../escalar/lugarNaEquipe'
import {
  horariosDoLancamento,
  mudaNoiteComecada,
  PEDE_O_MOTIVO,
  veredictoDeInclusaoForaDaHora,
} from '../../lancar/foraDaHora'
import { avisosDoDinheiro } from '../../livros/servidor/avisosDoDinheiro'
import { formatarDinheiroDoEvento as dinheiro, numerosDoEvento } from '../../noite/contasDaNoite'
import { novaEntradaDoHistorico } from '../../noite/historicoDoEvento'
import { fimPrevistoDoEvento } from '../../noite/horasDaNoite'
import { autorDoHistorico, gravarNoite, type NoiteNaMesa, porANoiteNaMesa } from '../../noite/servidor/noiteNaMesa'
import { mudarPresenca } from '../../noite/servidor/presencasDaNoite'
import { idDaPresenca, type PresencaDeEvento } from '../../tiposDaNoite'
import {
  diariaNaNovaFuncao,
  erroDaAnulacao,
  erroDaSaidaJustificada,
  opcoesDeFuncao,
  porqueNaoSeAnula,
  previaDaTrocaDeFuncao,
} from '../correcoes'

/**
 * Bounds the length only, enough for '23:59'. Whether the text makes a usable hour is settled in
 * `lancar`, where `horariosDoLancamento` returns either instants or an `erro`.
 */
const hora = z.string().max(5)
const motivo = z.string().max(300)

/**
 * The value of `acao` picks which shape is validated, so each handler receives exactly its own
 * fields. 'alinhar' names no presence because it works on the whole night.
 */
const acao = z.discriminatedUnion('acao', [
  z.object({ acao: z.literal('lancar'), prestadorId: umId, entrada: hora, saida: hora, motivo }),
  z.object({ acao: z.literal('justificarSaida'), presencaId: umId, motivo }),
  z.object({ acao: z.literal('anular'), presencaId: umId, motivo }),
  z.object({ acao: z.literal('alinhar') }),
  z.object({
    acao: z.literal('corrigirFuncao'),
    presencaId: umId,
    funcao: z.string().max(60),
    apagarVaga: z.boolean(),
  }),
])

type Pedido = z.infer<typeof acao>
/**
 * Picks the union member for one action, which keeps handler parameters in step with the schema
 * above.
 */
type PedidoDe<A extends Pedido['acao']> = Extract<Pedido, { acao: A }>

/** O que dizer, e a noite como fica. */
type Feito = { frase: string } & Partial<Pick<NoiteNaMesa, 'evento' | 'presencas'>>

/**
 * Searches the presences already loaded and returns the same object, not a copy. `anular` and
 * `corrigirFuncao` depend on that identity when they compare with `p !== presenca` and `p ===
 * presenca`.
 */
const acharPresenca = ({ presencas }: NoiteNaMesa, presencaId: string): PresencaDeEvento => {
  const presenca = presencas.find(p => p.id === presencaId)
  if (!presenca) throw recusa('Esta presença não existe mais.')
  return presenca
}

/**
 * Creates a presence by hand for someone on the roster. It needs both the roster entry, which
 * gives the function, and the provider's record, which gives name and CPF; lacking either, it
 * refuses.
 */
async function lancar(
  mesa: NoiteNaMesa,
  { prestadorId, entrada, saida, motivo: porque }: PedidoDe<'lancar'>,
): Promise<Feito> {
  const { t, raiz, ator, evento, presencas, agora } = mesa
  const escalado = evento.escalados.find(e => e.prestadorId === prestadorId)
  const pessoa = await t.ler<Prestador>(`${raiz}/prestadores/${prestadorId}`)
  if (!escalado || !pessoa) throw recusa('Prestador não encontrado.')
  const horarios = horariosDoLancamento(evento, entrada, saida)
  if ('erro' in horarios) throw recusa(horarios.erro)
  const veredicto = veredictoDeInclusaoForaDaHora({
    evento,
    agora: Date.parse(agora),
    quem: ator,
    justificativa: porque,
  })
  if (!veredicto.pode) throw recusa(veredicto.frase)
  // Antes da noite o veredicto não pede motivo; uma presença à mão pede sempre, e só conta o que já aconteceu.
  recusarSe(!justificativaValida(porque) && PEDE_O_MOTIVO)
  // The later of the given hours is the one tested: an exit at 05:00 is refused at 03:00 even if
  // the entry has passed, while a launch with no exit is judged by its entry. Both sides are
  // compared as text, so they must share one ISO format for the order to be chronological.
  recusarSe((horarios.saidaEm ?? horarios.entradaEm) > agora && 'Essa hora ainda não chegou.')
  // One presence per provider and night. The id below is built from the same pair, so a second
  // launch would aim at the same document.
  recusarSe(
    presencas.some(p => p.prestadorId === prestadorId) &&
      'Erro ao lançar a presença (o servidor pode ter recusado por já existir registro).',
  )
  const { entradaEm, saidaEm } = horarios
  const quem = ator.nome || 'Coordenação'
  // With an exit hour, the one reason given also fills the `saidaJustificada` fields; with a null
  // `saidaEm` that last spread adds nothing and the exit stays open.
  const presenca: PresencaDeEvento = {
    id: idDaPresenca(evento.id, prestadorId),
    eventoId: evento.id,
    localId: evento.localId,
    localNome: evento.localNome,
    data: evento.data,
    clienteId: evento.clienteId,
    prestadorId,
    prestadorNome: pessoa.nome,
    cpf: pessoa.cpf ?? '',
    funcao: escalado.funcao,
    ...diariaDeQuemEntra(evento, prestadorId, escalado.funcao, pessoa),
    entradaEm,
    saidaEm,
    entradaGeo: null,
    foraDaEscala: false,
    lancadaPelaCoordenacao: true,
    lancadaPor: quem,
    lancadaPorId: ator.uid,
    lancadaEm: agora,
    lancadaMotivo: porque.trim(),
    pagamento: 'pendente',
    ...(saidaEm && { saidaJustificada: porque.trim(), saidaJustificadaPor: quem, saidaJustificadaEm: agora }),
  }
  // The id becomes the document key and is left out of the stored data.
  const { id: presencaId, ...dados } = presenca
  criarNaMesa(mesa, 'eventos_presencas', presencaId, dados)
  const lancada = `Presença de ${primeiroNome(pessoa.nome)} lançada ✔ — entra no pagamento`
  // This check changes only the wording. The presence is created either way, but once values can
  // no longer be corrected the sentence says that the house's bill or signed term does not include
  // it.
  const frase = podeCorrigirValores(evento).pode
    ? `${lancada} e na conta da casa, marcada como lançamento da coordenação.`
    : `${lancada}, marcada como lançamento da coordenação. A casa já ${evento.faturamentoAuto?.gerada ? 'recebeu a fatura' : 'assinou o termo'} sem ela.`
  return { frase, presencas: [...presencas, presenca] }
}

/**
 * Justifies a missing exit and, if that was the last thing holding the night open, closes the
 * event in the same transaction.
 */
function justificarSaida(mesa: NoiteNaMesa, { presencaId, motivo: porque }: PedidoDe<'justificarSaida'>): Feito {
  const { t, ator, evento, presencas, agora } = mesa
  const presenca = acharPresenca(mesa, presencaId)
  recusarSe(evento.status === 'Cancelado' && NOITE_CANCELADA)
  recusarSe(erroDaSaidaJustificada(porque))
  recusarSe(!semSaida(presenca) && 'A saída desta pessoa já está resolvida.')
  const justificada = { saidaJustificada: porque.trim(), saidaJustificadaPor: ator.nome, saidaJustificadaEm: agora }
  mudarPresenca(t, ator, presenca, justificada)
  const dita = `Saída de ${primeiroNome(presenca.prestadorNome)} registrada como JUSTIFICADA — pagamento destravado e sinalizado no relatório.`
  // The closing test must see the justification just made, so it gets this updated copy;
  // `presencas` still holds the state from before the write.
  const depois = presencas.map(p => (p.id === presencaId ? { ...p, ...justificada } : p))
  if (!encerraSozinha(evento, depois, fimPrevistoDoEvento(evento), Date.parse(agora))) return { frase: dita }
  const ato = {
    por: ator.nome || 'central',
    em: agora,
    motivo: 'Encerramento automático: todas as saídas registradas ou justificadas.',
  }
  // Justifying does not fill `saidaEm`, so people with a justified exit are still in this list
  // handed to `encerrar`.
  const semCheckout = depois.filter(p => !p.saidaEm)
  const encerrada = encerrar(evento, semCheckout, ato, 'automatico')
  gravarNoite(t, ator, evento, encerrada)
  return {
    frase: `${dita} 🏁 Todas as saídas resolvidas — o evento foi ENCERRADO automaticamente.`,
    evento: encerrada,
  }
}

/** Lançada a quem não veio: sem ela, ninguém a paga nem a cobra, e a noite conta quem a tirou. */
function anular(mesa: NoiteNaMesa, { presencaId, motivo: porque }: PedidoDe<'anular'>): Feito {
  const { t, raiz, ator, evento, agora } = mesa
  recusarSe(evento.status === 'Cancelado' && NOITE_CANCELADA)
  // Annulling takes the person out of the house's bill as well, so it is refused when the event's
  // values can no longer be corrected.
  const correcao = podeCorrigirValores(evento)
  recusarSe(!correcao.pode && correcao.motivo)
  const presenca = acharPresenca(mesa, presencaId)
  recusarSe(porqueNaoSeAnula(presenca))
  recusarSe(erroDaAnulacao(porque))
  const { prestadorId, prestadorNome: pessoa } = presenca
  t.apagar(`${raiz}/eventos_presencas/${presencaId}`)
  // The document is deleted, so the trail entry keeps a full copy under `antes`. Deletion, trail
  // and history share the transaction and stand or fall together.
  anotarNaTrilha(t, ator, {
    acao: 'exclusao',
    colecao: 'eventos_presencas',
    docId: presencaId,
    antes: { ...presenca },
    depois: null,
  })
  const dados = { prestadorId, pessoa, motivo: porque.trim() }
  const entrada = novaEntradaDoHistorico(autorDoHistorico(ator), agora, 'anularCheckin', dados)
  // Appends to the event's own history; an event that has none yet starts from an empty list.
  gravarNoite(t, ator, evento, { ...evento, campoHistorico: [...(evento.campoHistorico ?? []), entrada] })
  return {
    frase: `Presença de ${primeiroNome(pessoa)} anulada — saiu do pagamento e da conta da casa.`,
    presencas: mesa.presencas.filter(p => p !== presenca),
  }
}

/**
 * Brings daily rates into line with the slots through `alinharNoite`. An empty list of adjustments
 * ends early and reports no change to the night.
 */
function alinhar(mesa: NoiteNaMesa): Feito {
  const { evento } = mesa
  const { pode, motivo: porque } = podeAlinhar(evento)
  if (!pode) throw recusa(porque)
  const { ajustes, presencas } = alinharNoite(mesa)
  if (!ajustes.length) return { frase: 'Ninguém para alinhar.' }
  // Both costs are computed from the same event and differ only in the presences, so the sentence
  // shows the effect of the adjustments alone.
  const [antes, depois] = [mesa.presencas, presencas].map(delas => dinheiro(numerosDoEvento(evento, delas).custo))
  return {
    frase: `${ajustes.length} diária(s) alinhada(s) pela vaga. Custo da noite: ${antes} → ${depois}.`,
    presencas,
  }
}

/**
 * Changes the function someone is paid and charged for, and keeps roster, slots and presence in
 * agreement.
 */
function corrigirFuncao(
  mesa: NoiteNaMesa,
  { presencaId, funcao: nova, apagarVaga }: PedidoDe<'corrigirFuncao'>,
): Feito {
  const { t, ator, evento, presencas, agora } = mesa
  const { pode, motivo: porque } = podeCorrigirValores(evento)
  if (!pode) throw recusa(porque)
  recusarSe(evento.status === 'Cancelado' && NOITE_CANCELADA)
  const presenca = acharPresenca(mesa, presencaId)
  // The options are worked out again from the loaded night. The request supplies only a function
  // name, and the daily rate and charged amount come from the matching option.
  const opcao = opcoesDeFuncao(evento, presencas, presenca).find(o => o.funcao === nova)
  if (!opcao) throw recusa('Escolha a função certa.')
  const { vagaQueFicaVazia } = previaDaTrocaDeFuncao(evento, presencas, presenca, nova)
  const antiga = presenca.funcao
  const diariaCentavos = diariaNaNovaFuncao(presenca, opcao.diariaCentavos)
  // A presence may belong to someone outside the roster. In that case the `map` below changes
  // nobody and no history entry is added, though the presence itself is still corrected.
  const naEquipe = evento.escalados.some(e => e.prestadorId === presenca.prestadorId)
  const entrada = novaEntradaDoHistorico(autorDoHistorico(ator), agora, 'trocarFuncao', {
    prestadorId: presenca.prestadorId,
    pessoa: presenca.prestadorNome,
    de: antiga || '—',
    para: nova,
    motivo: 'correção depois da noite',
  })
  const escalados = evento.escalados.map(e =>
    e.prestadorId === presenca.prestadorId ? { ...e, funcao: nova, diariaCentavos } : e,
  )
  // Takes the roster from before and after the change, so `escalados` has to be rebuilt first.
  const vagas = semReservasLargadas(evento.vagas, evento.escalados, escalados)
  // The caller's wish to drop the slot counts only if the preview also found it would be left
  // empty. The filter goes by function name, so every slot line with the old function leaves.
  gravarNoite(t, ator, evento, {
    ...evento,
    vagas: apagarVaga && vagaQueFicaVazia ? vagas.filter(v => v.funcao !== antiga) : vagas,
    escalados,
    campoHistorico: [...(evento.campoHistorico ?? []), ...(naEquipe ? [entrada] : [])],
  })
  // The former function stays on the presence in `funcaoCorrigidaDe`, with who changed it and
  // when.
  mudarPresenca(t, ator, presenca, {
    funcao: nova,
    diariaCentavos,
    funcaoCorrigidaDe: antiga,
    funcaoCorrigidaPor: ator.nome,
    funcaoCorrigidaEm: agora,
  })
  return {
    frase: `${primeiroNome(presenca.prestadorNome)}: ${antiga} → ${nova}. Passa a receber ${dinheiro(diariaCentavos)} e entra na cobrança por ${dinheiro(opcao.cobradoCentavos)}.`,
    presencas: presencas.map(p => (p === presenca ? { ...p, diariaCentavos } : p)),
  }
}

/**
 * There is no default branch: a new action in the schema without a case here leaves a path with no
 * return, which strict type checking reports. Some handlers are synchronous, and the caller awaits
 * either kind.
 */
function agir(mesa: NoiteNaMesa, pedido: Pedido): Feito | Promise<Feito> {
  switch (pedido.acao) {
    case 'lancar':
      return lancar(mesa, pedido)
    case 'justificarSaida':
      return justificarSaida(mesa, pedido)
    case 'anular':
      return anular(mesa, pedido)
    case 'alinhar':
      return alinhar(mesa)
    case 'corrigirFuncao':
      return corrigirFuncao(mesa, pedido)
  }
}

/**
 * These two need the right to see values as well as to edit. The other actions go by
 * `mudaNoiteComecada`.
 */
const MEXEM_NO_DINHEIRO: ReadonlySet<string> = new Set(['alinhar', 'corrigirFuncao'])

/** O que a coordenação corrige depois da porta; a resposta é a frase a dizer. */
export default funcao({
  entrada: z.object({ eventoId: umId, pedido: acao }),
  quem: cuidaDaAgenda,
  executar: ({ eventoId, pedido }, { banco, ator }): Promise<string> =>
    banco.transacao(async t => {
      // Depends on the action requested, so it comes on top of the general `quem` rule, and it
      // runs before the night is loaded.
      const pode = MEXEM_NO_DINHEIRO.has(pedido.acao)
        ? veValores(ator) && atorPode(ator, 'editar')
        : mudaNoiteComecada(ator)
      if (!pode) throw new ErroDaNuvem('permission-denied', 'Seu acesso não permite esta correção.')
      const mesa = await porANoiteNaMesa(t, ator, eventoId)
      // `fica` holds just the keys the handler returned. A missing `evento` or `presencas` leaves
      // the loaded value in place in the merge below, which reads as unchanged.
      const { frase, ...fica } = await agir(mesa, pedido)
      return frase + (await avisosDoDinheiro(mesa, [{ era: mesa, fica: { ...mesa, ...fica } }]))
    }),
})
