/*
 * Takes a conta fixa from stored record to form and back, then saves it. rascunhoDaContaFixa fills
 * in the form, errosDaContaFixa checks it and modeloDe normalises it into the fields to be
 * written. gravarContaFixa does not run the checks itself, so the caller has to do so first.
 */
import { ehMes } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { addItem } from '@/data/gravacao/itens'
import { naoConsegui } from './acoes'
import { classificacaoDe, erroDoFim } from './modelo'
import type { ContaFixa } from './tipos'

/**
 * Day and cycle become text for editing, and each missing field gets a default, so the form holds
 * no undefined.
 */
export const rascunhoDaContaFixa = (conta: Partial<ContaFixa>) => ({
  ...classificacaoDe(conta),
  descricao: conta.descricao ?? '',
  fornecedorId: conta.fornecedorId ?? '',
  fornecedorNome: conta.fornecedorNome ?? '',
  fornecedorDocumento: conta.fornecedorDocumento ?? '',
  empresaId: conta.empresaId ?? '',
  valorCentavos: conta.valorCentavos ?? 0,
  diaVencimento: String(conta.diaVencimento ?? 10),
  periodicidadeMeses: String(conta.periodicidadeMeses ?? 1),
  vigenciaInicio: conta.vigenciaInicio ?? hoje().slice(0, 7),
  vigenciaFim: conta.vigenciaFim ?? '',
  valorEstimado: !!conta.valorEstimado,
  observacao: conta.observacao ?? '',
})

export type RascunhoDaContaFixa = ReturnType<typeof rascunhoDaContaFixa>

/**
 * Numbers are forced into range instead of refused: day "45" becomes 31, "0" becomes 1 and blank
 * becomes 10; a blank cycle becomes 1.
 */
export const modeloDe = (form: RascunhoDaContaFixa): Omit<ContaFixa, 'id'> => ({
  ...form,
  vigenciaInicio: ehMes(form.vigenciaInicio) ? form.vigenciaInicio : hoje().slice(0, 7),
  descricao: form.descricao.trim(),
  fornecedorNome: form.fornecedorNome.trim(),
  diaVencimento: form.diaVencimento ? Math.min(31, Math.max(1, Math.round(Number(form.diaVencimento)))) : 10,
  periodicidadeMeses: Math.max(1, Math.round(Number(form.periodicidadeMeses))),
})

/**
 * The end is compared with the start modeloDe would save, since an invalid start falls back to the
 * current month.
 */
export const errosDaContaFixa = (form: RascunhoDaContaFixa) => ({
  descricao: !form.descricao.trim() && 'Descreva a conta.',
  valorCentavos: !(form.valorCentavos > 0) && 'Informe o valor.',
  vigenciaFim: erroDoFim(form.vigenciaFim, modeloDe(form).vigenciaInicio),
})

/** `salvo` é o rascunho como foi aberto; sem `id`, a conta nasce. */
export async function gravarContaFixa(
  id: string | undefined,
  form: RascunhoDaContaFixa,
  salvo: RascunhoDaContaFixa,
): Promise<void> {
  const modelo = modeloDe(form)
  // salvo passes through modeloDe as well, so both sides of the edit have the same shape. An edit
  // carries no ativo, which is set at creation alone, so saving the form does not switch a conta
  // back on.
  const gravando = id
    ? gravarEdicao('contas_fixas', id, modeloDe(salvo), modelo)
    : addItem('contas_fixas', { ...modelo, ativo: true })
  await gravando.catch(naoConsegui('gravar'))
}
