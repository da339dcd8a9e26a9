import type { ContatoDoPlano } from '@/campo/plano/planoOperacional'
import type { FormularioDoContrato } from './formularioDoContrato'

export const SAI_AO_SALVAR = 'É do cliente anterior: sai ao salvar.'

/** O que o formulário ainda traz da gente do cliente que o contrato deixa, e que ninguém voltou a escrever. */
export function doClienteAnterior(form: FormularioDoContrato, aoAbrir: FormularioDoContrato) {
  const igual = (campo: 'faturamentoContato' | 'faturamentoEmail' | 'faturamentoObs') =>
    !!form[campo] && form[campo] === aoAbrir[campo]
  const { pagadorClienteId } = form.cobranca
  return {
    faturamentoContato: igual('faturamentoContato'),
    faturamentoEmail: igual('faturamentoEmail'),
    faturamentoObs: igual('faturamentoObs'),
    pagador: !!pagadorClienteId && pagadorClienteId === aoAbrir.cobranca.pagadorClienteId,
    /** O número da polícia, ou do hospital, é do lugar. */
    contato: (um: ContatoDoPlano) => um.papel !== 'emergencia' && aoAbrir.plano.contatos.includes(um),
  }
}

export type DoClienteAnterior = ReturnType<typeof doClienteAnterior>

export function semOClienteAnterior(form: FormularioDoContrato, sai: DoClienteAnterior): FormularioDoContrato {
  return {
    ...form,
    faturamentoContato: sai.faturamentoContato ? '' : form.faturamentoContato,
    faturamentoEmail: sai.faturamentoEmail ? '' : form.faturamentoEmail,
    faturamentoObs: sai.faturamentoObs ? '' : form.faturamentoObs,
    cobranca: sai.pagador ? { ...form.cobranca, pagadorClienteId: null } : form.cobranca,
    plano: { ...form.plano, contatos: form.plano.contatos.filter(um => !sai.contato(um)) },
  }
}
