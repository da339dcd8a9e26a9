/*
 * Works out what changes when a Pix batch is reconciled, either by hand through repararPix or from
 * the bank's return file through importarRetorno. Nothing is stored here: both return the changes
 * to the daily payments and batches, with refusals and alerts, for the caller to apply. Both also
 * end in fecharRemessa, which counts the batch again as if the changes were already made. The rule
 * behind most branches is that a payment may be held by another batch by now, and must then be
 * neither freed nor paid through this one.
 */
import { diaBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { ConciliacaoDoPix, PassoDoPagamento, PresencaDeEvento, RemessaDeEvento } from '../tipos'
import {
  aoSairDaRemessa,
  type ContagemDaRemessa,
  contagemDaRemessa,
  diariasDe,
  estadoDoPix,
  type PresencasPorId,
  pixDaRemessa,
  type RemessasPorId,
  remessaQueSegura,
  statusDosPix,
} from './estadoDasDiarias'
import {
  type ArquivoDeRetorno,
  decodificarEtiqueta,
  ehDaMesmaConta,
  explicarSemDono,
  type PixDoRetorno,
} from './lerRetornoCnab240'

/**
 * dados holds just the fields to merge into the presence. historico comes with manual repairs; the
 * import leaves it out.
 */
export interface MudancaDaDiaria {
  presenca: PresencaDeEvento
  dados: Partial<PresencaDeEvento>
  historico?: PassoDoPagamento
}

/**
 * status and contagem are already those that hold after the changes.
 */
export interface MudancaDaRemessa {
  remessa: RemessaDeEvento
  /** Só as entradas que mudaram. */
  conciliacao: Record<string, ConciliacaoDoPix>
  status: RemessaDeEvento['status']
  contagem: ContagemDaRemessa
}

export interface AlteracoesDaConciliacao {
  presencas: MudancaDaDiaria[]
  remessas: MudancaDaRemessa[]
  recusas: { etiqueta: string; texto: string }[]
  alertas: string[]
}

/** Um Pix já pago não perde o pagamento, e uma remessa cancelada não volta. */
function fecharRemessa(
  remessa: RemessaDeEvento,
  conciliacao: Record<string, ConciliacaoDoPix>,
  mudancas: readonly MudancaDaDiaria[],
  presencas: PresencasPorId,
): MudancaDaRemessa {
  // The changes go onto a copy, so the count sees the new state while the caller's map stays as it
  // was.
  const depois = new Map(presencas)
  for (const { presenca, dados } of mudancas) depois.set(presenca.id, { ...presenca, ...dados })
  // A new entry replaces the old one with the same label, and the other entries remain.
  const mudada = { ...remessa, conciliacao: { ...remessa.conciliacao, ...conciliacao } }
  const contagem = contagemDaRemessa(mudada, depois)
  // When the count gives no status, the batch keeps the one it had.
  const status = remessa.status === 'cancelada' ? remessa.status : (statusDosPix(contagem) ?? remessa.status)
  return { remessa, conciliacao, status, contagem }
}

export type AcaoDoReparo = 'devolver' | 'marcar_paga'

/**
 * remessas must hold the other batches too, not just the one under repair, because they tell who
 * holds a payment now.
 */
interface PedidoDeReparo {
  acao: AcaoDoReparo
  remessa: RemessaDeEvento
  etiquetas: readonly string[]
  remessas: RemessasPorId
  presencas: PresencasPorId
  quem: { id: string | null; nome: string }
  motivo: string
  agora: string
}

interface Reparo {
  mudancas: MudancaDaDiaria[]
  entrada: ConciliacaoDoPix
}

/**
 * One Pix can cover several daily payments. A refusal in the middle discards the changes gathered
 * so far, so the Pix is repaired whole or not at all.
 */
function repararUm(pedido: PedidoDeReparo, etiqueta: string, ids: readonly string[]): Reparo | { recusa: string } {
  const { acao, remessa, remessas, presencas, quem, motivo, agora } = pedido
  const entrada = remessa.conciliacao?.[etiqueta]
  const diarias = diariasDe(ids, presencas)
  const estado = estadoDoPix(entrada, diarias)
  const nome = diarias[0]?.prestadorNome || entrada?.nome || etiqueta
  const porNome = quem.nome.trim() || 'usuário'
  const recusar = (porque: string) => ({ recusa: `${nome}: ${porque}` })
  // Returning is refused after any sign of payment, from the bank or by hand, and when it was
  // already done. Marking as paid is refused only if it already counts as paid, so a returned Pix
  // may still be marked.
  if (acao === 'devolver') {
    if (estado === 'pago' || estado === 'pago_apos_devolver')
      return recusar('o banco disse que PAGOU este Pix — devolver geraria pagamento em dobro')
    if (estado === 'pago_manual')
      return recusar('já foi marcado como pago — desfaça só com o extrato na mão, falando com o financeiro')
    if (entrada?.reparo?.acao === 'devolvida') return recusar('já foi devolvido à fila')
  } else if (['pago', 'pago_manual', 'pago_apos_devolver'].includes(estado)) return recusar('já consta como pago')

  const passo = {
    em: agora,
    remessaId: remessa.id,
    nsa: remessa.nsa,
    etiqueta,
    porNome,
    porId: quem.id,
    motivo,
  }
  const mudancas: MudancaDaDiaria[] = []
  for (const presenca of diarias) {
    const dona = remessaQueSegura(presenca, remessas)
    const paga = presenca.pagamento === 'pago'
    if (acao === 'devolver') {
      if (paga) return recusar('uma das diárias deste Pix já está paga — confira antes')
      // A payment that this batch no longer holds is passed over, since freeing it would take it
      // from another batch or queue it again.
      if (dona?.id !== remessa.id) continue
      mudancas.push({
        presenca,
        dados: {
          pagamentoConfirmadoPeloBanco: false,
          pagamentoRetornoMotivo: `devolvida à fila: ${motivo}`,
          ...aoSairDaRemessa(presenca, agora),
        },
        historico: { ...passo, acao: 'devolvida' },
      })
      continue
    }
    // No holder is acceptable here, as with a payment already back in the queue. Another batch as
    // holder is not, because that batch could pay it a second time.
    if (dona && dona.id !== remessa.id)
      return recusar(`a diária já foi relançada na remessa NSA ${dona.nsa} — tire-a de lá antes`)
    // Keeps the payment date and origin that are already there.
    if (paga) continue
    mudancas.push({
      presenca,
      dados: {
        pagamento: 'pago',
        pagoEm: agora,
        pagamentoConfirmadoPeloBanco: false,
        pagamentoOrigem: 'manual',
        remessaId: remessa.id,
        pagamentoRetornoMotivo: `marcada como paga pelo extrato: ${motivo}`,
      },
      historico: { ...passo, acao: 'paga_manual' },
    })
  }
  // Without an entry from the bank, the verdict is rebuilt from the payments: a refused and
  // returned Pix becomes 'rejeitado' with the first reason found, and any other has no verdict and
  // an empty reason.
  const recusada = estado === 'recusado_devolvido'
  const base: ConciliacaoDoPix = entrada ?? {
    situacao: recusada ? 'rejeitado' : null,
    motivo: (recusada ? diarias.find(p => p.pagamentoRetornoMotivo)?.pagamentoRetornoMotivo : '') ?? '',
    ocorrencias: [],
    em: agora,
    arquivo: null,
    nome,
  }
  const reparo = {
    acao: acao === 'devolver' ? ('devolvida' as const) : ('paga_manual' as const),
    em: agora,
    porNome,
    porId: quem.id,
    motivo,
  }
  // The bank's verdict stays as it was; the repair is recorded beside it and takes the place of an
  // earlier repair.
  return { mudancas, entrada: { ...base, reparo } }
}

/** Devolve à fila, ou dá por pagos, os Pix escolhidos de uma remessa. */
export function repararPix(pedido: PedidoDeReparo): AlteracoesDaConciliacao & { feitos: number } {
  const { remessa, etiquetas, presencas } = pedido
  // A label chosen twice would otherwise produce its changes twice, since each repair reads the
  // presences as they were at the start.
  const distintas = [...new Set(etiquetas)]
  const nada = { presencas: [], remessas: [], alertas: [] }
  if (remessa.status === 'cancelada') {
    const texto = 'a remessa está cancelada: as diárias dela já voltaram para a fila'
    return { ...nada, feitos: 0, recusas: distintas.map(etiqueta => ({ etiqueta, texto })) }
  }
  const pix = pixDaRemessa(remessa)
  const recusas: AlteracoesDaConciliacao['recusas'] = []
  const mudancas: MudancaDaDiaria[] = []
  const conciliacao: Record<string, ConciliacaoDoPix> = {}
  // Each label succeeds or fails alone. Choosing A, A and B, with B refused, gives feitos 1, one
  // refusal and one batch to write.
  for (const etiqueta of distintas) {
    const ids = pix.get(etiqueta)
    const feito = ids ? repararUm(pedido, etiqueta, ids) : { recusa: `${etiqueta} não é um Pix desta remessa` }
    if ('recusa' in feito) {
      recusas.push({ etiqueta, texto: feito.recusa })
      continue
    }
    mudancas.push(...feito.mudancas)
    conciliacao[etiqueta] = feito.entrada
  }
  const feitos = Object.keys(conciliacao).length
  // With every label refused, the batch is not rewritten.
  if (!feitos) return { ...nada, feitos, recusas }
  return {
    feitos,
    recusas,
    presencas: mudancas,
    remessas: [fecharRemessa(remessa, conciliacao, mudancas, presencas)],
    alertas: [],
  }
}

export interface LinhaDoRetorno {
  nome: string
  valorCentavos: number
  motivo: string
}

/**
 * Adds what the bank said to the changes, for display. A line can appear under pagos and still
 * raise an alert.
 */
export interface ImportacaoDoRetorno extends AlteracoesDaConciliacao {
  pagos: LinhaDoRetorno[]
  recusados: LinhaDoRetorno[]
  agendados: LinhaDoRetorno[]
  semDono: LinhaDoRetorno[]
  /** O banco já tinha dito o mesmo. */
  repetidos: number
  /** O que se sabe é de um arquivo mais novo. */
  maisAntigos: number
}

interface PedidoDeImportacao {
  arquivo: ArquivoDeRetorno
  nomeArquivo: string
  agora: string
  remessas: RemessasPorId
  presencas: PresencasPorId
}

interface Encontrado {
  linha: PixDoRetorno
  remessa: RemessaDeEvento
}

/**
 * Finds the batch behind each line of the file. The label gives the batch number, then the account
 * and the link stored under that label narrow the choice; a line that does not end with exactly
 * one batch goes to semDono with the reason.
 */
function acharDonos({ arquivo, remessas }: PedidoDeImportacao) {
  const porNsa = agruparPor([...remessas.values()], ({ nsa }) => nsa)
  const achados: Encontrado[] = []
  const semDono: LinhaDoRetorno[] = []
  for (const linha of arquivo.pagamentos) {
    const { seuNumero, nome, valorCentavos } = linha
    // An unreadable label and a number without batches both lead to an empty list or no candidate,
    // and explicarSemDono words the reason.
    const comNumero = porNsa.get(decodificarEtiqueta(seuNumero)?.nsa ?? -1) ?? []
    const candidatas = comNumero.filter(
      remessa =>
        ehDaMesmaConta(remessa, arquivo) && (remessa.vinculos?.[seuNumero] || remessa.vinculosMultiplos?.[seuNumero]),
    )
    // An empty CNPJ never counts as a match, even if it is empty on both sides.
    const certas = candidatas.filter(({ cnpjPagador }) => cnpjPagador && cnpjPagador === arquivo.cnpjPagador)
    // Two candidates with one matching CNPJ leave that one, and it is accepted. Two candidates
    // with no match both remain, so outra exists and the line gets no owner.
    const [remessa, outra] = certas.length ? certas : candidatas
    if (remessa && !outra) achados.push({ linha, remessa })
    else {
      const motivo = outra
        ? `há mais de uma remessa NSA ${remessa!.nsa} deste banco, e nenhuma diz de que empresa é — confira no banco e marque à mão`
        : explicarSemDono(seuNumero, arquivo, comNumero)
      semDono.push({ nome, valorCentavos, motivo })
    }
  }
  return { achados, semDono }
}

/**
 * The occurrences are compared in order, and a missing date equals null, so an entry saved without
 * a date still matches.
 */
const mesmoVeredicto = (entrada: ConciliacaoDoPix | undefined, { situacao, ocorrencias, dataRealISO }: PixDoRetorno) =>
  entrada?.situacao === situacao &&
  entrada.ocorrencias.join() === ocorrencias.join() &&
  (entrada.dataRealISO ?? null) === dataRealISO

const CONFIRMADA = { pagamento: 'pago', pagamentoConfirmadoPeloBanco: true, pagamentoRetornoMotivo: null } as const

/**
 * Repair made without a person: porId is null and automatico tells it apart from one made by hand.
 */
const devolvidaSozinha = (motivo: string, em: string): ConciliacaoDoPix['reparo'] => ({
  acao: 'devolvida',
  em,
  porNome: 'retorno do banco',
  porId: null,
  motivo,
  automatico: true,
})

/** O que o banco disse de cada Pix, e o que isso muda nas diárias que a remessa ainda segura. */
export function importarRetorno(pedido: PedidoDeImportacao): ImportacaoDoRetorno {
  const { arquivo, nomeArquivo, agora, remessas } = pedido
  // Um retorno traz várias remessas: a segunda encontra a diária como a primeira a deixou.
  const presencas = new Map(pedido.presencas)
  const { achados, semDono } = acharDonos(pedido)
  const saida: ImportacaoDoRetorno = {
    presencas: [],
    remessas: [],
    recusas: [],
    alertas: [],
    pagos: [],
    recusados: [],
    agendados: [],
    semDono,
    repetidos: 0,
    maisAntigos: 0,
  }
  const geradoEm = arquivo.geradoEmISO
  // All lines of a batch are handled together, so it is counted and written once per file.
  for (const daRemessa of agruparPor(achados, ({ remessa }) => remessa.id).values()) {
    const remessa = daRemessa[0]!.remessa
    const pix = pixDaRemessa(remessa)
    const mudancas: MudancaDaDiaria[] = []
    const conciliacao: Record<string, ConciliacaoDoPix> = {}
    for (const { linha } of daRemessa) {
      const {
        seuNumero: etiqueta,
        situacao,
        motivo,
        ocorrencias,
        dataRealISO,
        valorCentavos,
        valorRealCentavos,
      } = linha
      // An entry made earlier in this same file comes first, so a repeated label is compared with
      // the latest verdict and not with the stored one.
      const entrada = conciliacao[etiqueta] ?? remessa.conciliacao?.[etiqueta]
      const diarias = diariasDe(pix.get(etiqueta)!, presencas)
      const nome = diarias[0]?.prestadorNome || linha.nome || etiqueta
      // Tested before the age, so an older file that says the same counts as repeated.
      if (mesmoVeredicto(entrada, linha)) {
        saida.repetidos++
        continue
      }
      // Needs a verdict and both dates. A file with the same date is not older and goes on, and an
      // entry without a verdict blocks nothing.
      if (entrada?.situacao && geradoEm && entrada.geradoEm && geradoEm < entrada.geradoEm) {
        saida.maisAntigos++
        continue
      }
      if (entrada?.situacao === 'pago') {
        // Uma diária paga não volta sozinha para a fila: quem decide é quem tem o extrato.
        saida.alertas.push(
          `${nome}: constava como pago, e o banco agora diz "${motivo}" (NSA ${remessa.nsa}). Confira no extrato antes de pagar de novo.`,
        )
        continue
      }
      const dita = { nome, valorCentavos, motivo }
      // An earlier repair is carried over. In a cancelled batch without one, the entry is marked
      // as returned at the time of the cancellation, or now if that time is missing.
      const nova: ConciliacaoDoPix = {
        ...((entrada?.reparo || remessa.status === 'cancelada') && {
          reparo: entrada?.reparo ?? devolvidaSozinha('remessa cancelada', remessa.canceladaEm ?? agora),
        }),
        situacao,
        motivo,
        ocorrencias,
        nome,
        em: agora,
        arquivo: nomeArquivo,
        ...(geradoEm && { geradoEm }),
        ...(dataRealISO && { dataRealISO }),
      }
      const quemSegura = (presenca: PresencaDeEvento) => remessaQueSegura(presenca, remessas)
      // Payments still held by this batch; a refusal by the bank frees these and no others.
      const seguradas = diarias.filter(presenca => quemSegura(presenca)?.id === remessa.id)
      // The entry is not 'pago' at this point, so a payment marked as paid under this batch was
      // not confirmed through it.
      const pagasAMao = diarias.some(({ pagamento, remessaId }) => pagamento === 'pago' && remessaId === remessa.id)
      if (situacao === 'pago') {
        saida.pagos.push(dita)
        // A different amount raises an alert but does not stop the confirmation: 9,500 cents paid
        // for 10,000 still goes through the loop below.
        if (valorRealCentavos && valorRealCentavos !== valorCentavos)
          saida.alertas.push(
            `${nome}: o banco pagou ${formatarCentavos(valorRealCentavos)}, e não ${formatarCentavos(valorCentavos)}.`,
          )
        for (const presenca of diarias) {
          const dona = quemSegura(presenca)
          // Three cases follow. Not in another batch, and unpaid or paid under this one:
          // confirmed, keeping an earlier pagoEm. Held by another batch: that batch keeps it, and
          // remessaQueJaPagou records this one. Held by no other batch but paid elsewhere: an
          // alert and no change.
          const emOutra = !!dona && dona.id !== remessa.id
          // Devolvida, ou de uma remessa cancelada, e paga assim mesmo: se ninguém a mandou de novo, sai da fila.
          if (!emOutra && (presenca.pagamento !== 'pago' || presenca.remessaId === remessa.id))
            mudancas.push({
              presenca,
              dados: { ...CONFIRMADA, pagoEm: presenca.pagoEm ?? agora, remessaId: remessa.id },
            })
          else {
            if (emOutra) mudancas.push({ presenca, dados: { remessaQueJaPagou: remessa.id } })
            saida.alertas.push(
              `${nome}: o banco pagou o Pix da remessa NSA ${remessa.nsa}, de onde a diária de ${diaBr(presenca.data)} já tinha saído, e ela ${emOutra ? `está na remessa NSA ${dona.nsa}` : 'já estava paga'} — risco de pagamento em dobro.`,
            )
          }
        }
      } else if (situacao === 'rejeitado') {
        saida.recusados.push(dita)
        if (pagasAMao)
          saida.alertas.push(
            `${nome}: foi dado como pago à mão (NSA ${remessa.nsa}), e o banco recusou o Pix. A diária não volta sozinha à fila: confira no extrato se a pessoa recebeu.`,
          )
        // A payment marked by hand or already in another batch is not touched unless this batch
        // still holds it.
        for (const presenca of seguradas)
          mudancas.push({
            presenca,
            dados: {
              pagamentoConfirmadoPeloBanco: false,
              pagamentoRetornoMotivo: motivo,
              ...aoSairDaRemessa(presenca, agora),
            },
          })
        // Fills in the automatic return only where no repair exists, so one made by a person is
        // kept.
        nova.reparo ??= devolvidaSozinha(motivo, agora)
      } else {
        // Neither paid nor refused yet, so the daily payments do not change. If one has already
        // left the batch and none was paid by hand, the coming Pix could pay it twice, hence the
        // alert.
        saida.agendados.push(dita)
        if (diarias.length > seguradas.length && !pagasAMao)
          saida.alertas.push(
            `${nome}: o banco ainda vai pagar o Pix da remessa NSA ${remessa.nsa}, de onde a diária já saiu. Cancele-o no banco, ou não a pague de novo.`,
          )
      }
      conciliacao[etiqueta] = nova
    }
    // Lines that were repeated, older or against a paid entry leave nothing here, and the batch is
    // not written.
    if (!Object.keys(conciliacao).length) continue
    saida.presencas.push(...mudancas)
    saida.remessas.push(fecharRemessa(remessa, conciliacao, mudancas, presencas))
    // Comes after fecharRemessa, which applies the changes itself. The next batch in the file then
    // sees these payments as this one left them, and the map received from the caller is not
    // altered.
    for (const { presenca, dados } of mudancas) presencas.set(presenca.id, { ...presenca, ...dados })
  }
  return saida
}
