/*
 * Choices for what changes after a month has been paid: how a complementary payroll is declared to
 * eSocial, and what to do when a leave changes. The option tables hold the texts, and their keys
 * are the values that get stored. `mesDaDeclaracao` turns a choice into a month, while the two
 * functions on the settings keep "chosen" apart from "switched on".
 */
import type { Dia, Mes } from '@/data/calendario/dias'

export const OPCOES_DA_COMPLEMENTAR = {
  retificar: {
    rotulo: 'Retificar o mês fechado',
    explicacao:
      'A remuneração do mês fechado (S-1200) é retificada com a diferença, e o pagamento é declarado no mês em que o dinheiro sai.',
  },
  pagamento: {
    rotulo: 'Declarar no mês do pagamento',
    explicacao: 'O mês fechado fica como foi enviado: a diferença vai na remuneração (S-1200) do mês do pagamento.',
  },
}

export type OpcaoDaComplementar = keyof typeof OPCOES_DA_COMPLEMENTAR

interface ComplementarADeclarar {
  /**
   * With competence "2026-01" paid on 2026-02-10, `pagamento` declares in "2026-02" and
   * `retificar` in "2026-01".
   */
  opcaoEsocial: OpcaoDaComplementar
  competencia: Mes
  pagamentoEm: Dia
}

/** O mês em cuja remuneração a complementar se declara: o INSS e o FGTS dela vão nas guias dele. */
export const mesDaDeclaracao = ({ opcaoEsocial, competencia, pagamentoEm }: ComplementarADeclarar): Mes =>
  opcaoEsocial === 'pagamento' ? pagamentoEm.slice(0, 7) : competencia

/** `config/dp.folhaComplementar`. */
export interface AjusteDaComplementar {
  opcaoEsocial?: OpcaoDaComplementar | null
  ligada?: boolean
  escolhidaEm?: string
  escolhidaPor?: string | null
}

/** A forma de declarar, quando a folha complementar está ligada; sem forma, ela nunca está. */
export const opcaoDaComplementarLigada = (ajuste: AjusteDaComplementar | undefined): OpcaoDaComplementar | null =>
  (ajuste?.ligada === true && ajuste.opcaoEsocial) || null

/**
 * Changing the form never switches the payroll on: `ligada` stays true when it was already on and
 * a form is still chosen. Clearing the form switches it off, and a later choice leaves it off.
 */
export const escolherComoDeclarar = (
  ajuste: AjusteDaComplementar | undefined,
  opcaoEsocial: OpcaoDaComplementar | null,
  { por, em }: { por: string | null; em: string },
): AjusteDaComplementar => ({
  opcaoEsocial,
  ligada: !!opcaoEsocial && !!opcaoDaComplementarLigada(ajuste),
  escolhidaEm: em,
  escolhidaPor: por,
})

export const REGRAS_DO_AFASTAMENTO = {
  perguntar: {
    rotulo: 'Perguntar a cada caso',
    explicacao: 'A Prévia mostra a diferença, e quem tem a permissão decide se a lança ou se refaz a pessoa.',
  },
  sempre: {
    rotulo: 'Sempre refazer',
    explicacao: 'Ao fechar o mês de novo, quem teve o afastamento mudado já vem marcado para ser refeito.',
  },
  nunca: {
    rotulo: 'Manter o valor pago',
    explicacao:
      'A pessoa não é refeita: a Prévia só informa a diferença, e um acerto se lança à mão na folha seguinte.',
  },
}

/**
 * Taken from the keys, so a new rule in the table enters the type by itself.
 */
export type RegraDoAfastamento = keyof typeof REGRAS_DO_AFASTAMENTO
