/*
 * Asks the person to confirm before a remessa is cancelled, settled or deleted, or before a group
 * of cancelled ones is deleted. For a single remessa, the diárias are read first, so the question
 * can say how many will change and which stay out. The answer goes back to the caller as a
 * boolean; the acts themselves are not carried out here.
 */
import { diaBr } from '@/data/calendario/textos'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import type { RemessaDeEvento } from '../tiposDaNoite'
import { type DiariasDaRemessa, diariasDaRemessa, nomeDaRemessa } from './estadoDasDiarias'
import { lerDiariasDaRemessa } from './lerDiariasDaRemessa'

/** Entre parênteses, as diárias em que o ato não mexe; vazio, quando mexe em todas. */
function asQueFicamDeFora({ jaPagas, devolvidasOuEmOutra, naoEncontradas }: DiariasDaRemessa): string {
  // A count of zero gives 0, which the filter removes. With two paid and one missing, the result
  // is ' (ficam de fora: 2 já paga(s), 1 que não existe(m) mais)'.
  const partes = [
    jaPagas && `${jaPagas} já paga(s)`,
    devolvidasOuEmOutra && `${devolvidasOuEmOutra} que já saiu(íram) desta remessa`,
    naoEncontradas && `${naoEncontradas} que não existe(m) mais`,
  ].filter(Boolean)
  // The leading space belongs to the text, because callers glue it straight onto the last word
  // before the full stop.
  return partes.length ? ` (ficam de fora: ${partes.join(', ')})` : ''
}

/**
 * Reads the diárias anew for each question, so the counts reflect that moment and not what a
 * screen loaded earlier. If the read fails, the promise rejects and no question opens.
 */
async function lerConta(remessa: RemessaDeEvento): Promise<DiariasDaRemessa> {
  return diariasDaRemessa(remessa, mapaPorId(await lerDiariasDaRemessa(remessa)))
}

/**
 * The total is that of the whole remessa, while the last row counts just the diárias the act will
 * change. The two can differ when some are already paid or have left.
 */
const detalhesDa = (remessa: RemessaDeEvento, { ids }: DiariasDaRemessa) => [
  { rotulo: 'Remessa', valor: `${remessa.bancoNome} · ${nomeDaRemessa(remessa)}` },
  { rotulo: 'Total', valor: formatarCentavos(remessa.totalCentavos) },
  { rotulo: 'Pagamento em', valor: diaBr(remessa.data) },
  { rotulo: 'Diárias que mudam', valor: ids.length },
]

/**
 * Shared by the two questions that delete records, where the order of steps matters: return first,
 * deletion after.
 */
const SEM_RETORNO = 'Se o banco o pagou, importe antes o retorno: depois, ele já não acha as diárias.'

export async function perguntarDoCancelamento(remessa: RemessaDeEvento): Promise<boolean> {
  const conta = await lerConta(remessa)
  return pedirConfirmacao({
    titulo: 'Cancelar a remessa?',
    tom: 'perigo',
    mensagem: `As diárias desta remessa voltam para a fila de pagamento${asQueFicamDeFora(conta)}.\n\nUse quando o banco recusou o arquivo inteiro ou você precisa refazer. Para um Pix só, abra o detalhe da remessa.`,
    detalhes: detalhesDa(remessa, conta),
    aviso:
      'Se o banco já pagou este arquivo, não cancele — use Liquidar. Cancelar aqui não o tira do banco: se foi enviado, cancele-o lá também.',
    confirmar: 'Cancelar a remessa',
    cancelar: 'Manter',
  })
}

/**
 * The wording must keep saying that this is a manual settlement, since no bank return stands
 * behind it.
 */
export async function perguntarDaLiquidacao(remessa: RemessaDeEvento): Promise<boolean> {
  const conta = await lerConta(remessa)
  return pedirConfirmacao({
    titulo: `Liquidar a remessa NSA ${remessa.nsa}?`,
    tom: 'atencao',
    mensagem: `As diárias desta remessa ficam como pagas — baixa à mão, não confirmada pelo banco${asQueFicamDeFora(conta)}.\n\nPara conferir um a um, abra o detalhe da remessa.`,
    detalhes: detalhesDa(remessa, conta),
    aviso: 'Use só com o extrato do banco mostrando os Pix pagos.',
    confirmar: 'Liquidar a remessa',
    cancelar: 'Voltar',
  })
}

export async function perguntarDaExclusao(remessa: RemessaDeEvento): Promise<boolean> {
  const conta = await lerConta(remessa)
  return pedirConfirmacao({
    titulo: `Apagar de vez a remessa ${remessa.bancoNome} · ${nomeDaRemessa(remessa)}?`,
    tom: 'perigo',
    mensagem: `O registro some do histórico e as diárias voltam para a fila de pagamento${asQueFicamDeFora(conta)}.\n\nUse só para limpar teste — para arquivo recusado pelo banco, o certo é Cancelar (mantém o rastro).`,
    detalhes: detalhesDa(remessa, conta),
    aviso: `Apagar não tem volta: o registro do arquivo bancário deixa de existir. ${SEM_RETORNO}`,
    confirmar: 'Apagar a remessa',
    cancelar: 'Voltar',
  })
}

/**
 * Reads no diárias, as the message says they are already back in the queue. The list is taken as
 * given, so the caller must pass cancelled remessas and nothing else.
 */
export function perguntarDasCanceladas(canceladas: readonly RemessaDeEvento[]): Promise<boolean> {
  const n = canceladas.length
  return pedirConfirmacao({
    titulo: n === 1 ? 'Apagar a remessa cancelada?' : `Apagar as ${n} remessas canceladas?`,
    tom: 'perigo',
    mensagem:
      'Elas já devolveram as diárias para a fila — some só o registro do arquivo. Remessa gerada ou liquidada não é tocada.',
    detalhes: [
      { rotulo: 'Remessas canceladas', valor: n },
      {
        rotulo: 'Total dos arquivos',
        valor: formatarCentavos(canceladas.reduce((soma, { totalCentavos }) => soma + (totalCentavos || 0), 0)),
      },
    ],
    aviso: `Apagar não tem volta: os registros desses arquivos deixam de existir. ${SEM_RETORNO}`,
    confirmar: n === 1 ? 'Apagar a remessa' : `Apagar ${n} remessas`,
    cancelar: 'Voltar',
  })
}
