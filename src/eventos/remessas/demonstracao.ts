/*
 * Builds sample payment files for the demo out of the presences, providers and events the acervo
 * already holds. Presences are split into lots; a lot passes through the eligibility check and
 * remessaNova, and yields one remessa document plus partial updates to the presences it took. The
 * lots share one set of used presences, so their order decides who lands where: paid weeks first,
 * then the cancelled file, then the one at the bank. A closing document records the last file
 * number.
 */
import { Instante } from '@nuvem/comum/valores'
import type { Prestador } from '@/cadastro/prestador'
import { type Dia, diaDaSemana, somarDias } from '@/data/calendario/dias'
import { proximoDiaUtil } from '@/data/calendario/diasUteis'
import { paraISO } from '@/data/calendario/fuso'
import { diaEMes } from '@/data/calendario/textos'
import { type DocumentoDeExemplo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { limparDocumento } from '@/data/texto/documento'
import type { RemessaConfig } from '@/financeiro/remessa/tipos'
import { instanteDaHora } from '../noite/horasDaNoite'
import { elegibilidadeDoPagamento, pagamentosDasDiarias } from '../pagar/elegibilidade'
import { remessaNova } from '../pagar/remessaNova'
import type { ArquivoDaNoite } from '../pagar/servidor/arquivoDaNoite'
import type { Evento } from '../tipos'
import type { ConciliacaoDoPix, PresencaDeEvento, RemessaDeEvento } from '../tiposDaNoite'

/**
 * Caps the cancelled and the generated file only; a paid week takes everyone eligible.
 */
const PESSOAS_NO_ARQUIVO = 12

interface Lote {
  status: 'paga' | 'gerada' | 'cancelada' | 'conciliada'
  presencas: readonly PresencaDeEvento[]
  /**
   * Missing only on the cancelled lot, whose date is worked out later from its first presence.
   */
  dataPagamento?: Dia
}

/** Um arquivo para cada semana já paga, um que se cancelou e o que está no banco. */
function lotesDeExemplo(presencas: readonly PresencaDeEvento[], hoje: Dia): Lote[] {
  const pagas = presencas.filter(({ pagamento }) => pagamento === 'pago')
  // ISO days sort as text in calendar order, so the last group is the latest week, the one that
  // becomes 'conciliada' and carries the refused Pix.
  const semanas = [...agruparPor(pagas, ({ data }) => diaDePagar(data))].sort(([a], [b]) => a.localeCompare(b))
  // The two calls overlap: whoever is 6 days old is also 3 days old. The cancelled lot comes first
  // and takes its share, and the generated one gets what is left plus the more recent days.
  const porPagar = (dias: number) =>
    presencas.filter(({ pagamento, data }) => pagamento !== 'pago' && data <= somarDias(hoje, -dias))
  return [
    ...semanas.map(
      ([dataPagamento, delas], i): Lote => ({
        status: i === semanas.length - 1 ? 'conciliada' : 'paga',
        presencas: delas,
        dataPagamento,
      }),
    ),
    { status: 'cancelada', presencas: porPagar(6) },
    { status: 'gerada', presencas: porPagar(3), dataPagamento: hoje },
  ]
}

/** As noites de uma semana pagam-se na quarta-feira da seguinte. */
const diaDePagar = (noite: Dia): Dia => proximoDiaUtil(somarDias(noite, 9 - ((diaDaSemana(noite) + 6) % 7)))

/** O retorno chegou no dia seguinte: de um dos arquivos, o banco recusou o último Pix da lista. */
function conciliacaoDeExemplo(
  { vinculos, vinculosMultiplos }: Pick<RemessaDeEvento, 'vinculos' | 'vinculosMultiplos'>,
  dia: Dia,
  recusouUm: boolean,
) {
  const em = paraISO(instanteDaHora(somarDias(dia, 1), '09:30')!)
  const etiquetas = Object.keys(vinculos)
  // Labels keep the order in which they were written, so this is the last Pix of the file.
  const recusada = recusouUm ? etiquetas.at(-1)! : ''
  const conciliacao = Object.fromEntries(
    etiquetas.map((etiqueta): [string, ConciliacaoDoPix] => {
      const recusou = etiqueta === recusada
      // The day goes into the name without year or dash: 2026-12-14 gives RET1214.RET.
      const comum = { em, arquivo: `RET${dia.slice(5).replace('-', '')}.RET`, nome: '' }
      if (!recusou)
        return [etiqueta, { ...comum, situacao: 'pago', motivo: 'pago', ocorrencias: ['00'], dataRealISO: dia }]
      const motivo = 'chave Pix não encontrada'
      const reparo = {
        acao: 'devolvida',
        em,
        porNome: 'Retorno do banco',
        porId: null,
        motivo,
        automatico: true,
      } as const
      return [etiqueta, { ...comum, situacao: 'rejeitado', motivo, ocorrencias: ['BG'], reparo }]
    }),
  )
  // One Pix may pay several diárias, so a refusal sends back all those under its label; the single
  // link serves only when there is no multiple one.
  return { em, conciliacao, recusadas: new Set(vinculosMultiplos?.[recusada] ?? [vinculos[recusada]!]) }
}

export const parte: ParteDaDemonstracao = {
  depoisDe: ['eventos/noite', 'financeiro/remessa'],
  gerar(hoje, acervo) {
    const conta = acervo<RemessaConfig & { id: string }>('config')
      .find(({ id }) => id === 'remessa')
      ?.contas?.at(-1)
    // Without an account there is nobody to pay from, so no document is produced, not even the
    // number counter.
    if (!conta) return []
    const fichas = mapaPorId(acervo<Prestador>('prestadores'))
    // Quem hoje não tem chave, ou a tem de outro CPF, recebeu na do seu.
    const comChaveDoCpf = new Map(
      [...fichas].map(([id, ficha]) => [id, { ...ficha, pixChave: ficha.cpf, pixTipo: 'cpf' as const }]),
    )
    const eventos = mapaPorId(acervo<Evento>('eventos'))
    // Newest first, in a sorted copy. Filtering keeps this order, so each lot also starts from its
    // most recent nights.
    const presencas = acervo<PresencaDeEvento>('eventos_presencas').toSorted((a, b) => b.data.localeCompare(a.data))
    // Ids already placed in a file. It lives outside the loop over the lots so that no presence
    // enters two files.
    const usadas = new Set<string>()

    const lotes = lotesDeExemplo(presencas, hoje)
    const documentos = lotes.flatMap(
      ({ status, presencas: delas, dataPagamento: marcado }, i): DocumentoDeExemplo[] => {
        // The number follows the lot's position, even when an earlier lot turned out empty: if the
        // second of four is skipped, the files are 1, 3 and 4.
        const nsa = i + 1
        const jaPagas = status === 'paga' || status === 'conciliada'
        // Leaves out a diária with no amount or zero, and those of a cancelled event. An event
        // that cannot be found does not exclude its presences.
        const daqui = delas.filter(
          ({ id, eventoId, diariaCentavos }) =>
            !usadas.has(id) && diariaCentavos && eventos.get(eventoId)?.status !== 'Cancelado',
        )
        // Every presence is presented as pending, since the paid weeks hold ones already marked
        // 'pago' and are being replayed from before payment.
        const elegiveis = elegibilidadeDoPagamento(
          daqui.map(presenca => ({ ...presenca, pagamento: 'pendente' as const })),
          jaPagas ? comChaveDoCpf : fichas,
        )
          .filter(({ motivo }) => !motivo)
          .slice(0, jaPagas ? daqui.length : PESSOAS_NO_ARQUIVO)
        const pagas = elegiveis.map(({ presenca }) => presenca)
        if (!pagas.length) return []
        // Marks only those who really entered. Anyone ineligible or beyond the cap stays available
        // to the next lots.
        for (const { id } of pagas) usadas.add(id)
        const dataPagamento = marcado ?? somarDias(pagas[0]!.data, 2)
        // Never later than now: with the demo opened at 07:00, a file dated today is stamped 07:00
        // and not 08:10.
        const gerada = Math.min(instanteDaHora(dataPagamento, '08:10')!, Date.now())
        const { arquivo, remessa } = remessaNova({
          conta,
          nsa,
          dataPagamento,
          pagamentos: pagamentosDasDiarias(elegiveis),
          presencas: pagas,
          agora: new Date(gerada),
        })
        const id = `remessa-de-diarias-${nsa}`
        // Sorted again, oldest first, because the lot's name needs the first and last night while
        // the presences run the other way.
        const dias = pagas.map(({ data }) => data).sort()
        const guardada: RemessaDeEvento = {
          ...remessa,
          id,
          eventoId: null,
          eventoNome: `Lote do financeiro · ${diaEMes(dias[0])}–${diaEMes(dias.at(-1))}`,
          status,
          criadoEm: Instante.deMillis(gerada),
        }
        // Each update carries just the id and the fields that change, one document per presence in
        // the file.
        const mudar = (mudanca: (presenca: PresencaDeEvento) => Partial<PresencaDeEvento>) =>
          pagas.map(presenca => documento('eventos_presencas', { id: presenca.id, ...mudanca(presenca) }))
        // Only this lot keeps a copy of the file's content, under the same id as its remessa, and
        // its presences now wait for the bank.
        if (status === 'gerada') {
          const copia: ArquivoDaNoite = {
            conteudo: arquivo.conteudo,
            nomeArquivo: arquivo.nomeArquivo,
            dataPagamento,
          }
          return [
            documento('eventos_remessas', guardada),
            documento('eventos_remessas_arquivos', { id, ...copia }),
            ...mudar(() => ({ pagamento: 'em_remessa', remessaId: id })),
          ]
        }
        // Cancelled one hour after it was created. The presences go back to pending but keep the
        // id and number of the file they left.
        if (status === 'cancelada')
          return [
            documento('eventos_remessas', {
              ...guardada,
              canceladaEm: paraISO(gerada + 3_600_000),
              diariasMarcadas: true,
            }),
            ...mudar(() => ({ pagamento: 'pendente', remessaId: null, arquivoCancelado: { remessaId: id, nsa } })),
          ]
        // Both remaining states have a bank return; only 'conciliada' includes a refusal. That
        // overrides the stored 'pago' of the affected presences, which go back to pending with the
        // reason, while the others are confirmed as paid by this file.
        const { em, conciliacao, recusadas } = conciliacaoDeExemplo(remessa, dataPagamento, status === 'conciliada')
        return [
          documento('eventos_remessas', {
            ...guardada,
            conciliacao,
            conciliadoEm: em,
            ...(status === 'paga' && { pagaEm: em }),
          }),
          ...mudar(presenca =>
            recusadas.has(presenca.id)
              ? {
                  pagamento: 'pendente',
                  remessaId: null,
                  pagamentoConfirmadoPeloBanco: false,
                  pagamentoRetornoMotivo: 'chave Pix não encontrada',
                }
              : { pagamento: 'pago', remessaId: id, pagamentoConfirmadoPeloBanco: true, pagoEm: em },
          ),
        ]
      },
    )
    // The counter takes the number of lots, not of files written, so it is never below a number
    // already used, even with lots skipped.
    return [
      ...documentos,
      documento('remessas_nsa', {
        id: `${limparDocumento(conta.cnpj)}_${conta.bancoCodigo}`,
        ultimo: lotes.length,
      }),
    ]
  },
}
