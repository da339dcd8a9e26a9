/*
 * Performs the writes the agenda makes for one person on one day: marking presence, recording,
 * deciding or undoing an absence, and giving or withdrawing a day off. An absence lives in two
 * places, the absence record and the turno, tied by the faltaId on the turno; lancarFalta creates
 * that link and desfazerFalta follows it back. Days off are kept in the lotação's list of adjusted
 * days, which folgaNoDia computes and gravarFolga stores. Follow-up notices are gathered after the
 * main write, so they describe what is already saved.
 */
import { bancoDeDados, horaDoServidor, novoLote } from '@nuvem/cliente/banco'
import { diasDoLancamento, LANCAMENTO_EM_BRANCO } from '@/afastamentos/ausencias/lancamento'
import { lerFaltasAMao, tirarFaltasAMao } from '@/afastamentos/faltasAMao'
import type { Dia } from '@/data/calendario/dias'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { AUSENCIAS, DETALHES_DAS_AUSENCIAS } from '@/data/gravacao/ausencias'
import { CONTA } from '@/data/gravacao/dados'
import { updateItem } from '@/data/gravacao/itens'
import { lerVersaoAnterior } from '@/data/gravacao/leituraAnterior'
import { gravarEmLote } from '@/data/gravacao/lote'
import { docDoAmbiente } from '@/data/leituras/referencias'
import { transacaoMedida } from '@/data/leituras/transacao'
import { primeiroNome } from '@/data/texto/basico'
import { avisoDoMesmoAtestado } from '@/ponto/corrigir/mesmoAtestado'
import { classeDoErro } from '@/sessao/erros/classes'
import { motivoDoErro } from '@/sessao/erros/frases'
import { lerMotivoParaNaoVoltar } from '../../conferir/voltarAoDia'
import type { Ausencia } from '../../jornada/ausenciasPorDia'
import { motivoDaAusencia } from '../../jornada/motivosDeAusencia'
import { autorDaEscala, carimboNaLotacao, SEM_IDENTIFICACAO } from '../../lotar/carimbo'
import type { Autoria, Lotacao } from '../../tipos'
import type { PessoaNaCelula } from '../celulas'
import { avisoDeQuemAindaCobre } from '../cobrir/quemAindaCobre'
import { itemDoTurno, type LugarNaAgenda } from '../gravarTurnos'
import { idDoTurno, PUBLIQUE_DE_NOVO } from '../turno'
import { folgaNoDia } from './folgaNoDia'

// Cada gravação devolve a frase do que fez, e o erro dela já é a frase do que não fez.

export const autoria = (): Autoria => ({ uid: '', nome: SEM_IDENTIFICACAO, ...autorDaEscala(), em: agoraEmISO() })

/**
 * Returning never lets it sit in a .catch without widening the type of the awaited result.
 */
const naoGravei = (erro: unknown): never => {
  throw new Error(`Não gravei: ${motivoDoErro(erro)}.`)
}

export async function marcarPresenca(lugar: LugarNaAgenda, pessoa: PessoaNaCelula): Promise<string> {
  const { uid, nome, em } = autoria()
  // Besides stamping who confirmed and when, it clears semComparecimento and semFonteDePresenca in
  // the same write, so the turno doesn't say present and absent at once.
  const presente = itemDoTurno(lugar, pessoa, {
    estado: 'publicado',
    presencaManual: em,
    presencaManualPor: `${nome} · ${uid}`,
    semComparecimento: null,
    semFonteDePresenca: null,
  })
  await gravarEmLote([presente])
  return `${primeiroNome(pessoa.nome)} marcado(a) como presente em ${diaBr(lugar.data)}.`
}

export interface FaltaPedida {
  motivo: string
  observacao: string
  precisaDeAprovacao: boolean
}

/**
 * Each field holds its message when wrong and a falsy value when fine. An observacao made of
 * spaces counts as empty, but it is required only for the motive 'outro'.
 */
export const errosDaFalta = ({ motivo, observacao }: FaltaPedida) => ({
  motivo: !motivo && 'Escolha o motivo da falta.',
  observacao: motivo === 'outro' && !observacao.trim() && 'No motivo "Outro", escreva qual é.',
})

/** Com o dia abonado, sai também a falta que alguém lançou à mão: senão a folha continuaria a descontá-la. */
const semAFaltaAMao = (ausencia: Pick<Ausencia, 'id' | 'funcionarioId' | 'data' | 'status'>): Promise<string> =>
  ausencia.status === 'Falta'
    ? Promise.resolve('')
    : lerFaltasAMao(ausencia.funcionarioId, [ausencia.data])
        .then(faltas => tirarFaltasAMao(faltas, [ausencia]))
        .catch(() => '')

export async function lancarFalta(lugar: LugarNaAgenda, pessoa: PessoaNaCelula, falta: FaltaPedida): Promise<string> {
  const { nome: registradoPor, em } = autoria()
  const { motivo, observacao, precisaDeAprovacao } = falta
  // Only de is set over the blank form, and the first day returned is the one used: this records a
  // single day. aprovacao stays undefined when no approval is needed, which differs from
  // 'pendente'.
  const [doDia] = diasDoLancamento(
    { ...LANCAMENTO_EM_BRANCO, de: lugar.data, motivo, observacao },
    {
      postoId: lugar.postoId,
      funcionarioId: pessoa.funcionarioId,
      funcionarioNome: pessoa.nome,
      aprovacao: precisaDeAprovacao ? 'pendente' : undefined,
      grupoId: `agenda-${Date.now()}-${Math.random().toString(36).slice(2, 7).padEnd(5, '0')}`,
      registradoPor,
    },
  )
  // The id becomes the document's key and the turno's faltaId, so it is separated from the fields
  // that get stored.
  const { id: faltaId, ...ausencia } = { ...doDia!, origem: 'agenda' }
  try {
    // The absence and the refused turno go in one batch because each depends on the other: an
    // absence alone would leave the person on the schedule, and a refusal alone would point to a
    // faltaId that doesn't exist.
    await gravarEmLote([
      { name: AUSENCIAS, id: faltaId, data: ausencia, criar: true },
      itemDoTurno(lugar, pessoa, { estado: 'recusado', respondidoEm: em, respondidoPelaCentral: true, faltaId }),
    ])
  } catch (erro) {
    throw new Error(
      classeDoErro(erro) === 'permission-denied'
        ? 'O servidor recusou: lançar falta é da permissão "Lançar falta na Agenda". Nada foi gravado.'
        : `Não gravei a falta: ${motivoDoErro(erro)}. Nada foi gravado.`,
    )
  }
  // Entries are false or empty when they don't apply and are filtered out before joining. The
  // manual absence is removed only when no approval is pending, since until then the motive
  // doesn't count in the payroll; decidirFalta does it later, on approval.
  const frases = [
    `Falta de ${primeiroNome(pessoa.nome)} lançada.`,
    precisaDeAprovacao && pessoa.vinculo !== 'freelancer'
      ? 'Enquanto não for aprovada, a folha segue o ponto.'
      : 'A vaga já está aberta.',
    !precisaDeAprovacao && (await semAFaltaAMao({ ...ausencia, id: faltaId })),
    motivoDaAusencia(motivo).atestado && (await avisoDoMesmoAtestado(pessoa.funcionarioId, lugar.data)),
  ]
  return frases.filter(Boolean).join(' ')
}

export async function decidirFalta(
  falta: Ausencia | undefined,
  { nome, vinculo }: Pick<PessoaNaCelula, 'nome' | 'vinculo'>,
  aprovar: boolean,
): Promise<string> {
  // The absence is looked up by the caller and may not have been found; without its id there is
  // nothing to decide on.
  if (!falta) throw new Error('Não achei a falta lançada deste dia — recarregue a página.')
  const decisao = { aprovacao: aprovar ? 'aprovada' : 'recusada', aprovacaoPor: autoria() }
  await updateItem(AUSENCIAS, falta.id, decisao).catch(naoGravei)
  const daPessoa = `Falta de ${primeiroNome(nome)}`
  // Recusado o motivo, a diária continua cancelada e o lugar aberto.
  if (!aprovar && vinculo === 'freelancer') return `${daPessoa} recusada. Se a pessoa vem, use Desfazer a falta.`
  if (!aprovar) return `${daPessoa} recusada — a folha segue o ponto.`
  // Reached only on approval, after the decision is saved. A failure in this cleanup yields an
  // empty text and doesn't turn a saved approval into an error.
  const semAFalta = await semAFaltaAMao(falta)
  return `${daPessoa} aprovada — o motivo vale na folha. ${semAFalta}`.trim()
}

/** Só sai a ausência que nasceu com a recusa: um atestado entregue depois, para o mesmo dia, fica. */
export async function desfazerFalta({ postoId, data }: LugarNaAgenda, pessoa: PessoaNaCelula): Promise<string> {
  // The turno is read first because it alone tells which absence was born with the refusal; the
  // person and the date would also match other absences.
  const id = idDoTurno(postoId, data, pessoa.funcionarioId)
  const turno = await lerVersaoAnterior('turnos', id)
  if (!turno) throw new Error('Não consegui desfazer.')
  // An absent or non-text faltaId becomes empty, and then just the turno is restored, with no
  // deletion.
  const faltaId = typeof turno.faltaId === 'string' ? turno.faltaId : ''
  const volta = { estado: 'publicado', respondidoPelaCentral: false, respondidoEm: null, faltaId: null }
  const campos = { ...volta, atualizadoEm: horaDoServidor() }
  const lote = novoLote(bancoDeDados).atualizar(docDoAmbiente('turnos', id), campos, CONTA)
  // The absence and its details share the same id and leave in the batch that restores the turno,
  // so faltaId is not cleared while the record it named stays behind.
  if (faltaId) lote.apagar(docDoAmbiente(AUSENCIAS, faltaId)).apagar(docDoAmbiente(DETALHES_DAS_AUSENCIAS, faltaId))
  await lote.confirmar()
  // Read after the commit: undoing the absence doesn't remove whoever was called in to cover, so
  // the phrase has to warn about them.
  const aviso = await avisoDeQuemAindaCobre(pessoa.funcionarioId, { de: data, ate: data })
  return `${primeiroNome(pessoa.nome)} volta à escala do dia. ${aviso}`.trim()
}

/** Numa transação: a lista de dias se grava inteira, e uma troca feita ao mesmo tempo se perderia. */
export async function gravarFolga(
  escalaId: string,
  nome: string,
  dia: Dia,
  dar: boolean,
  turnoSai?: boolean,
): Promise<string> {
  const ref = docDoAmbiente('escalas', escalaId)
  // Expected refusals are returned as { erro } and thrown only after the transaction. Thrown
  // inside, they would pass through naoGravei and gain the "Não gravei" prefix on top of a
  // sentence that is already complete.
  const feita = await transacaoMedida(bancoDeDados, async t => {
    const antes = (await t.get(ref)).data<Lotacao>()
    if (!antes) return { erro: 'A lotação não existe mais.' }
    const folga = folgaNoDia(antes, { dia, hoje: hoje(), dar, por: autoria(), turnoSai })
    if ('erro' in folga) return folga
    const depois = { diasAjustados: folga.dias, alteracaoDaEscala: carimboNaLotacao(antes) }
    // Compares the lotação before and after the change, for this day alone, and a motive found
    // here ends the transaction before t.update, with nothing changed.
    const emOutroPosto = await lerMotivoParaNaoVoltar(antes, { ...antes, ...depois, funcionarioNome: nome }, [dia])
    if (emOutroPosto) return { erro: emOutroPosto }
    t.update(ref, { ...depois, atualizadoEm: horaDoServidor() })
    return { antes }
  }).catch(naoGravei)
  if ('erro' in feita) throw new Error(feita.erro)
  if (dar) return `${nome} folga em ${diaBr(dia)}. Se faltar gente no posto, use “Escalar só neste dia”.`
  // Looks at the list from before the change, because the withdrawn day off is where turnoSaiu was
  // noted. If the turno had left with it, the phrase adds the reminder to publish again.
  const turnoSaiu = feita.antes.diasAjustados?.some(ajuste => ajuste.data === dia && ajuste.turnoSaiu)
  return `${nome} volta a trabalhar neste dia. ${turnoSaiu ? PUBLIQUE_DE_NOVO : ''}`.trim()
}
