/*
 * Builds the texts of the questions asked before closing or reopening a month, without opening any
 * window or saving anything. Those that demand a written reason return a PedidoDeTexto and share
 * the same length limits; those that only want a yes or no return a PedidoDeConfirmacao. The
 * caller shows them and decides what a refusal means.
 */
import type { Dia, Mes } from '@/data/calendario/dias'
import type { PeriodoDeApuracao } from '@/data/calendario/periodoDeApuracao'
import { competenciaPorExtenso, diaBr, mesBr } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import type { PedidoDeConfirmacao, PedidoDeTexto } from '@/data/ui/janelas/perguntas'
import { DIAS_PARA_ATENCAO, type FaltaEmAberto } from '@/ponto/frequencia/faltas'
import type { RessalvaDaFolha } from '../../folhaFechada'
import { SEM_ESTE_RELOGIO } from '../../previa/passosDoMes'
import { MINIMO_LETRAS_DO_MOTIVO } from '../reabertura'

/**
 * Spread into each question that asks for a reason. The minimum comes from the reopening rules, so
 * changing it there changes these windows too.
 */
const MOTIVO = { minimo: MINIMO_LETRAS_DO_MOTIVO, maximo: 500 }
/**
 * Keeps the message short in a month with many absences: with 11, eight are listed and the last
 * line says "…e mais 3."
 */
const FALTAS_A_VISTA = 8

/**
 * apuradoAte may be null, and then a dash takes the place of the date, both in the message and in
 * the details. The reason typed here is what the closing later sends as motivoAntecipado.
 */
export const perguntaDoAntecipado = (mes: Mes, periodo: PeriodoDeApuracao, apuradoAte: Dia | null): PedidoDeTexto => ({
  ...MOTIVO,
  titulo: 'Fechar a folha antes do fim do período',
  tom: 'atencao',
  mensagem: [
    'O período de apuração desta competência ainda não terminou. Ao fechar agora:',
    `• horas extras, adicional noturno e faltas ficam apurados até ${diaBr(apuradoAte) || '—'};`,
    '• o que acontecer de hoje em diante entra automaticamente na folha do mês seguinte;',
    '• o salário do mês é pago integralmente.',
  ].join('\n'),
  detalhes: [
    { rotulo: 'Competência', valor: mesBr(mes) },
    { rotulo: 'Fim do período de apuração', valor: diaBr(periodo.periodoAte) },
    { rotulo: 'Dias que faltam', valor: pluralizar(periodo.faltam, 'dia', 'dias') },
    { rotulo: 'Apurado até', valor: diaBr(apuradoAte) || '—' },
  ],
  rotulo: 'Motivo do fechamento antecipado',
  ajuda: 'Fica gravado no mês, com o seu nome e a hora. Só o Administrador fecha antes do fim do período.',
  placeholder: 'Ex.: pagamento antecipado por causa do feriado do dia 30',
  confirmar: 'Fechar a competência',
})

/** Nula quando nenhuma falta espera justificativa há tempo. */
export function perguntaDasFaltas(faltas: readonly FaltaEmAberto[], ninguemBateu: boolean): PedidoDeConfirmacao | null {
  if (!faltas.length) return null
  // Zero or negative when everything fits: 5 absences give -3, and the line with the remainder is
  // left out.
  const resto = faltas.length - FALTAS_A_VISTA
  // The title counts all the absences, not just the listed ones. When ninguemBateu is true, the
  // sentence from SEM_ESTE_RELOGIO closes the message after a blank line, whatever the number of
  // absences.
  return {
    titulo: `Há ${pluralizar(faltas.length, 'falta', 'faltas')} sem justificativa`,
    tom: 'atencao',
    mensagem: [
      `Faltas sem justificativa há mais de ${DIAS_PARA_ATENCAO} dias nesta competência:`,
      ...faltas
        .slice(0, FALTAS_A_VISTA)
        .map(falta => `• ${falta.funcionarioNome} — ${diaBr(falta.data)} (${falta.diasEmAberto} dias em aberto)`),
      ...(resto > 0 ? ['', `…e mais ${resto}.`] : []),
      ...(ninguemBateu ? ['', `${SEM_ESTE_RELOGIO.frase} "${SEM_ESTE_RELOGIO.onde.nome}".`] : []),
    ].join('\n'),
    aviso: 'Cada falta desconta o dia de salário. Depois de fechado, corrigir exige reabrir o mês com motivo escrito.',
    confirmar: 'Fechar assim mesmo',
    cancelar: 'Voltar e conferir',
  }
}

/**
 * Only the text is shown; the keys stay with the caller, which sends them as accepted. An empty
 * list would still yield a question, about 0 ressalvas, so the caller must test the length first.
 * perguntaDoServidor reuses everything but the title, which it must set after the spread for its
 * own to win.
 */
export const perguntaDasRessalvas = (ressalvas: readonly RessalvaDaFolha[]): PedidoDeConfirmacao => ({
  titulo: `O checkup aponta ${pluralizar(ressalvas.length, 'ressalva', 'ressalvas')}`,
  tom: 'atencao',
  mensagem: ressalvas.map(({ texto }) => `• ${texto}`).join('\n'),
  aviso: 'Ao fechar assim mesmo, estas ressalvas ficam gravadas no mês, junto com o seu nome.',
  confirmar: 'Fechar com as ressalvas',
  cancelar: 'Voltar e conferir',
})

/** As que só o servidor sabe juntam-se às do checkup. */
export const perguntaDoServidor = (ressalvas: readonly RessalvaDaFolha[]): PedidoDeConfirmacao => ({
  ...perguntaDasRessalvas(ressalvas),
  titulo: `Confira ${pluralizar(ressalvas.length, 'ressalva', 'ressalvas')} antes de fechar`,
})

/**
 * Covers the whole company: confirming it puts the month back into recalculation. For one person
 * alone there is perguntaDeReabrirPessoa.
 */
export const perguntaDeReabrir = (competencia: Mes): PedidoDeTexto => ({
  ...MOTIVO,
  titulo: `Reabrir a competência ${competenciaPorExtenso(competencia)}`,
  tom: 'atencao',
  mensagem: 'A folha volta a se recalcular a cada abertura da tela até ser fechada de novo.',
  rotulo: 'Motivo da reabertura',
  ajuda: 'Fica gravado no documento do mês — é ele que explica, depois, por que o número mudou.',
  confirmar: 'Reabrir a competência',
})

/**
 * The milder tone goes with the smaller reach: the message has to make clear that the others
 * remain closed, or it would read like reopening the month.
 */
export const perguntaDeReabrirPessoa = (nome: string, competencia: Mes): PedidoDeTexto => ({
  ...MOTIVO,
  titulo: `Reabrir só ${nome} na folha de ${competenciaPorExtenso(competencia)}`,
  tom: 'info',
  mensagem:
    'O resto da empresa continua fechado: contracheques, eSocial e a trava dos lançamentos seguem valendo para todo mundo. Só esta pessoa volta a receber lançamento e é recalculada.',
  rotulo: 'Motivo da reabertura',
  ajuda: 'Fica gravado no mês — é ele que explica, depois, por que o número desta pessoa mudou.',
  confirmar: 'Reabrir esta pessoa',
})
