/*
 * Works out what would change if a presence moved to another function, and whether a presence may
 * be annulled or a written reason accepted. Nothing is saved and no argument is altered: the move
 * is tried on a copied list, which then goes through the same distribution and totals as the real
 * one. The checks at the end return a sentence to show, or false when nothing stands in the way.
 */
import { compararTexto } from '@/data/texto/basico'
import { saiuOuVaiParaOBanco } from '../encerrar/transicoes'
import { distribuirPresencasNasVagas, numerosDoEvento } from '../noite/contasDaNoite'
import { valor } from '../noite/valores'
import type { Evento, Vaga } from '../tipos'
import type { PresencaDeEvento } from '../tiposDaNoite'

type Presencas = readonly PresencaDeEvento[]

/**
 * The whole night is redistributed on each call, because the line a person gets depends on the
 * list. Only the id of the last argument is read, so the original presence also finds its moved
 * copy.
 */
const vagaDe = (evento: Evento, presencas: Presencas, { id }: PresencaDeEvento): Vaga | null =>
  distribuirPresencasNasVagas(evento, presencas).vagaDaPresenca.get(id) ?? null

/**
 * Replaces by id and never appends: if no id matches, the copy holds the same presences as before.
 */
const comOutra = (presencas: Presencas, nova: PresencaDeEvento): PresencaDeEvento[] =>
  presencas.map(p => (p.id === nova.id ? nova : p))

export interface OpcaoDeFuncao {
  funcao: string
  /** O da vaga que a pessoa ocuparia. */
  rotulo: string | null
  /**
   * Sum over the lines of the same function: two lines of 2 and 1 give 3.
   */
  vagas: number
  /**
   * Leaves out the person being moved; the fields that compare with the contract add that one
   * back.
   */
  ocupadas: number
  livres: number
  diariaCentavos: number
  cobradoCentavos: number
  acimaDoContratado: boolean
  aviso: string | null
}

/**
 * Only the first problem found is told, the missing charge before the excess of people, and that
 * before the missing daily rate.
 */
function avisoDaOpcao({ funcao, vagas, ocupadas, diariaCentavos, cobradoCentavos }: Omit<OpcaoDeFuncao, 'aviso'>) {
  if (cobradoCentavos <= 0)
    return `${funcao} não tem tarifa neste evento — a casa continuaria sem ser cobrada. Preencha o valor da vaga antes.`
  // With 2 places and 2 people already there, the move makes 3 and the warning appears; with 1
  // there, it does not.
  if (ocupadas + 1 > vagas)
    return `${funcao} ficaria com ${ocupadas + 1} pessoa(s) para ${vagas} vaga(s) contratada(s) — a casa pode questionar a diferença.`
  return diariaCentavos <= 0 ? `A vaga de ${funcao} está sem diária: a pessoa continuaria sem receber.` : null
}

/** As outras funções da noite em que esta pessoa pode ter trabalhado, com o que cada uma paga e cobra. */
export function opcoesDeFuncao(evento: Evento, presencas: Presencas, presenca: PresencaDeEvento): OpcaoDeFuncao[] {
  const linhas = evento.vagas.filter(v => valor(v.quantidade) > 0)
  // Several lines may share a function, so the Set offers it once.
  const funcoes = [...new Set(linhas.map(v => v.funcao))].filter(f => f !== presenca.funcao)
  return funcoes
    .map((funcao): OpcaoDeFuncao => {
      const vagas = linhas.filter(v => v.funcao === funcao).reduce((soma, v) => soma + valor(v.quantidade), 0)
      const ocupadas = presencas.filter(p => p.id !== presenca.id && p.funcao === funcao).length
      // The line is looked up as if the move had happened, since lines of one function may carry
      // different amounts.
      const vaga = vagaDe(evento, comOutra(presencas, { ...presenca, funcao }), presenca)
      const opcao = {
        funcao,
        rotulo: vaga?.rotulo || null,
        vagas,
        ocupadas,
        livres: Math.max(0, vagas - ocupadas),
        diariaCentavos: valor(vaga?.diariaCentavos),
        cobradoCentavos: valor(vaga?.cobradoCentavos),
        acimaDoContratado: ocupadas + 1 > vagas,
      }
      // Options without a warning come first, then the highest charge, then the name.
      return { ...opcao, aviso: avisoDaOpcao(opcao) }
    })
    .sort(
      (a, b) =>
        Number(!!a.aviso) - Number(!!b.aviso) ||
        b.cobradoCentavos - a.cobradoCentavos ||
        compararTexto(a.funcao, b.funcao),
    )
}

/** A diária que já saiu, ou está a caminho do banco, não muda: a função e a cobrança, sim. */
export const diariaNaNovaFuncao = (presenca: PresencaDeEvento, daVaga: number): number =>
  saiuOuVaiParaOBanco(presenca) ? valor(presenca.diariaCentavos) : daVaga

export function previaDaTrocaDeFuncao(
  evento: Evento,
  presencas: Presencas,
  presenca: PresencaDeEvento,
  funcao: string,
) {
  const movida = { ...presenca, funcao }
  const nova = vagaDe(evento, comOutra(presencas, movida), presenca)
  const diariaDepois = diariaNaNovaFuncao(presenca, valor(nova?.diariaCentavos))
  const antes = numerosDoEvento(evento, presencas)
  // The total uses the rate the person would keep: 13000 already paid stays 13000 even if the new
  // line pays 9000.
  const depois = numerosDoEvento(evento, comOutra(presencas, { ...movida, diariaCentavos: diariaDepois }))
  const daAntiga = evento.vagas.filter(v => v.funcao === presenca.funcao)
  // True only when nobody else worked the function and it has a single line of exactly one place;
  // otherwise other contracted places would remain.
  const ficaVazia =
    !presencas.some(p => p.id !== presenca.id && p.funcao === presenca.funcao) &&
    daAntiga.length === 1 &&
    daAntiga[0]!.quantidade === 1
  return {
    diariaAntes: valor(presenca.diariaCentavos),
    diariaDepois,
    cobradoAntes: valor(vagaDe(evento, presencas, presenca)?.cobradoCentavos),
    cobradoDepois: valor(nova?.cobradoCentavos),
    receitaAntes: antes.receita,
    receitaDepois: depois.receita,
    custoAntes: antes.custo,
    custoDepois: depois.custo,
    vagaQueFicaVazia: ficaVazia ? { funcao: presenca.funcao, quantidade: 1 } : null,
  }
}

/**
 * O rosto na porta é de quem passou por ela; o CPF, qualquer um o digita, até quem veio no lugar da pessoa. A que já se pagou, ou
 * está no banco, é dinheiro que se mexeu.
 */
export const porqueNaoSeAnula = (presenca: PresencaDeEvento): string | false =>
  (!presenca.lancadaPelaCoordenacao &&
    !presenca.checkinPorCpf &&
    'Só se anula a presença que a coordenação lançou à mão, ou de quem entrou pelo CPF.') ||
  (saiuOuVaiParaOBanco(presenca) && 'A diária desta presença já foi paga, ou está numa remessa: desfaça isso antes.')

/**
 * Counted after trimming, so "fim" padded with spaces still has 3 characters and is refused.
 */
const MINIMO_DO_MOTIVO = 5

export const erroDaSaidaJustificada = (motivo: string): string | false =>
  motivo.trim().length < MINIMO_DO_MOTIVO &&
  'Escreva o motivo (ex.: "foi embora às 5h sem bater — primeiro evento"). Fica no relatório.'

export const erroDaAnulacao = (motivo: string): string | false =>
  motivo.trim().length < MINIMO_DO_MOTIVO && 'Escreva o motivo (ex.: "era outra pessoa"). Fica no histórico.'
