/*
 * Turns a stored contract into the flat values the form edits, checks them, and turns them back
 * into the fields to store. `abrirContrato` fills the gaps with defaults and its return type is
 * the form's type; `errosDoContrato` joins the field rules with those about the last day of
 * service; `camposDoContrato` needs the stored contract again, to keep what the form doesn't show
 * and to tell what was there before. `atualizarContrato` passes stored contracts through opening
 * and saving too, so both directions must agree on an untouched contract.
 */
import { z } from 'zod'
import { calendarioParaGravar, cobrancaParaGravar } from '@/cadastro/clientes/preferencias'
import { type PlanoOperacional, planoDoContrato, revisarPlano } from '@/campo/plano/planoOperacional'
import { TRIBUTOS_RETIDOS } from '@/data/base/tributosRetidos'
import { ehDiaIso } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { lerEmails } from '@/data/texto/email'
import type { ErrosPorCampo } from '@/data/ui/formulario/errosPorCampo'
import type { LinhaPrevista } from '@/escalas/tipos'
import { normalizarRegraDeRetencao, regraDoContrato } from '../../retencoes/regra'
import type { Contrato } from '../../tipos'
import {
  type EncerramentoDeContrato,
  perdeOUltimoDia,
  SEM_ULTIMO_DIA,
  ultimoDiaDeServico,
  vigenciaPorAcertar,
} from '../contratoSituacao'
import { horarioDaFuncao } from '../horarioDaFuncao'
import { localQueFica } from './locais'

/**
 * Serves both as the value of a contract that has no index, or an empty one, and as the first
 * option in the index list.
 */
export const INDICE_PADRAO = 'Dissídio da categoria'

/**
 * Text falls back to '' and lists to empty ones, so the inputs have a value to show. The two
 * billing ticks read absence differently: automatic billing is on unless stored as false, direct
 * issue is off unless stored as true.
 */
export function abrirContrato(contrato: Partial<Contrato>) {
  const { faturamento, material } = contrato
  // Without a rule the switch opens off, but the form still gets a complete default rule, so
  // turning it on shows filled fields.
  const regra = regraDoContrato(contrato)
  return {
    clienteId: contrato.clienteId ?? '',
    empresaId: contrato.empresaId ?? '',
    descricao: contrato.descricao ?? '',
    valorMensalCentavos: contrato.valorMensalCentavos ?? 0,
    diaVencimento: contrato.diaVencimento ?? 10,
    vigenciaInicio: contrato.vigenciaInicio ?? '',
    vigenciaFim: contrato.vigenciaFim ?? '',
    reajusteIndice: contrato.reajusteIndice || INDICE_PADRAO,
    status: contrato.status ?? 'Ativo',
    observacao: contrato.observacao ?? '',
    apelidoPosto: contrato.apelidoPosto ?? '',
    funcoes: contrato.funcoes ?? [],
    materialTetoCentavos: material?.tetoCentavos ?? 0,
    plano: planoDoContrato(contrato),
    faturamentoContato: faturamento?.contatoNome ?? '',
    faturamentoEmail: faturamento?.email ?? '',
    faturamentoObs: faturamento?.observacoes ?? '',
    faturamentoAutomatico: faturamento?.automatico !== false,
    faturamentoEmitirDireto: faturamento?.emitirDireto === true,
    calendario: contrato.calendarioFaturamento ?? {},
    cobranca: contrato.cobranca ?? {},
    retencoesLigadas: !!regra,
    retencoes: regra ?? normalizarRegraDeRetencao({}),
    fiscalServicoId: contrato.fiscal?.servicoId ?? '',
    administracaoPublica: contrato.administracaoPublica === true,
    enderecos: contrato.enderecos ?? [],
    postosDesvinculados: contrato.postosDesvinculados ?? [],
  }
}

/**
 * Derived from the function, so a new form field starts there, with a default whose type is wide
 * enough for later edits.
 */
export type FormularioDoContrato = ReturnType<typeof abrirContrato>
export type ErrosDoContrato = ErrosPorCampo<keyof FormularioDoContrato>

export interface PropsDaSecao {
  form: FormularioDoContrato
  /**
   * Takes just the fields that changed. The sections hand over a nested value, such as `cobranca`,
   * whole.
   */
  mudar: (mudanca: Partial<FormularioDoContrato>) => void
  erros: ErrosDoContrato
}

/**
 * Covers only the fields that can be refused; its parsed output is not used, just the issues. ISO
 * days compare correctly as text, so an end equal to the start passes and 2026-03-09 fails against
 * 2026-03-10. An empty end means no end and skips the comparison.
 */
const esquema = z
  .object({
    clienteId: z.string().min(1, 'Escolha o cliente.'),
    descricao: z.string().trim().min(1, 'Descreva o objeto do contrato.'),
    valorMensalCentavos: z.number().positive('Informe o valor mensal.'),
    diaVencimento: z
      .number()
      .refine(dia => Number.isInteger(dia) && dia >= 1 && dia <= 31, 'Informe um dia de 1 a 31.'),
    vigenciaInicio: z.string().refine(ehDiaIso, 'Informe o início da vigência.'),
    vigenciaFim: z.string().refine(dia => !dia || ehDiaIso(dia), 'Informe uma data válida, ou deixe em branco.'),
    faturamentoEmail: z.string().refine(texto => !lerEmails(texto).tortos.length, 'Confira o e-mail.'),
  })
  .refine(({ vigenciaInicio, vigenciaFim }) => !vigenciaFim || vigenciaFim >= vigenciaInicio, {
    path: ['vigenciaFim'],
    message: 'A vigência termina antes de começar.',
  })

/** `era` é o contrato como se abriu, e `encerramentos`, os dele. */
function erroDoUltimoDia(
  { status, vigenciaFim }: Pick<FormularioDoContrato, 'status' | 'vigenciaFim'>,
  era: Contrato | null,
  encerramentos: readonly EncerramentoDeContrato[],
): string | undefined {
  // The order matters, since the first rule that applies gives the message: a lost last day comes
  // before the doubts about which day it is.
  if (perdeOUltimoDia(era, { status, vigenciaFim }, encerramentos)) return SEM_ULTIMO_DIA
  const confirmado = ultimoDiaDeServico(encerramentos)
  // O fim combinado já lá estava: ninguém disse ainda que o serviço dura até ele, e cobrar-se-iam os meses que faltam.
  const ninguemODisse = era && era.status !== status && era.vigenciaFim === vigenciaFim && !confirmado
  // Applies only to an existing contract whose status changed while its end date did not and no
  // closing confirmed a day. A new contract has no `era` and passes.
  if (ninguemODisse && vigenciaPorAcertar({ status, vigenciaFim }, hoje()))
    return `${SEM_ULTIMO_DIA} Se só acaba em ${diaBr(vigenciaFim)}, use “Notificar encerramento”, na ficha do contrato.`
  // With 2026-05-31 confirmed and 2026-12-31 stored, typing 2026-06-15 is another day; either of
  // those two dates, or a blank, is not.
  const outroDia = !!vigenciaFim && vigenciaFim !== (era?.vigenciaFim ?? '') && vigenciaFim !== confirmado
  // Os postos fecharam pelo dia que se confirmou: só com este, faturava-se até um e trabalhava-se até outro.
  return status === 'Encerrado' && confirmado && outroDia
    ? `O contrato encerrou-se em ${diaBr(confirmado)}. Para mudar o dia, salve-o primeiro como “Ativo”, e encerre-o de novo.`
    : undefined
}

export function errosDoContrato(
  form: FormularioDoContrato,
  era: Contrato | null = null,
  encerramentos: readonly EncerramentoDeContrato[] = [],
): ErrosDoContrato {
  // Placed first in the result, so that a schema message for `vigenciaFim` replaces it: an end
  // before the start is reported as such. If the schema finds several issues in one field, the
  // last one stays.
  const ultimoDia = erroDoUltimoDia(form, era, encerramentos)
  return {
    ...(ultimoDia && { vigenciaFim: ultimoDia }),
    ...Object.fromEntries(esquema.safeParse(form).error?.issues.map(({ path, message }) => [path[0], message]) ?? []),
  }
}

/** O que a linha traz de outras telas, como os cargos equivalentes e o que se vendeu com ela, fica como está. */
export const funcoesParaGravar = (funcoes: readonly Partial<LinhaPrevista>[]): LinhaPrevista[] =>
  funcoes
    .map(linha => ({
      ...linha,
      funcao: linha.funcao?.trim() ?? '',
      quantidade: Number(linha.quantidade),
      escala: linha.escala?.trim() ?? '',
      horaInicio: linha.horaInicio?.trim() ?? '',
      horaFim: linha.horaFim?.trim() ?? '',
      horario: horarioDaFuncao(linha),
    }))
    .filter(({ funcao, quantidade }) => funcao && quantidade > 0)

/**
 * Keeps the contract's `material` in step with the plan, the plan being the source. When material
 * doesn't apply, the ceiling and the list are emptied too, so that no amount lingers behind a
 * "no".
 */
function materialDoContrato(plano: PlanoOperacional, tetoCentavos: number): Contrato['material'] {
  const lista = plano.material.map(({ nome }) => nome).join('\n')
  return plano.materialAplica ? { utiliza: true, tetoCentavos, lista } : { utiliza: false, tetoCentavos: 0, lista: '' }
}

/** O formulário completa a regra com os padrões. O do ISS não é o do município, que vale se ninguém disse outra alíquota. */
function retencoesParaGravar(form: FormularioDoContrato, guardadas: Contrato['retencoes']): Contrato['retencoes'] {
  // The rate is set apart because leaving the key out is what lets the municipality's rate apply.
  const { issPct, ...resto } = normalizarRegraDeRetencao(form.retencoes)
  const aPadrao = issPct === TRIBUTOS_RETIDOS.iss.pctPadrao
  // Quem marca que se retém lê a alíquota ao lado, e confirma-a.
  const jaSeRetinhaSemEla = guardadas?.issRetido === true && guardadas.issPct === undefined
  // A rate other than the standard was surely said by someone and is saved. The standard one is
  // dropped if ISS is not withheld, or if it was already withheld with no rate stored, since then
  // the form filled it in. Ticking ISS now saves it.
  const ninguemDisse = aPadrao && (!resto.issRetido || jaSeRetinhaSemEla)
  return ninguemDisse ? resto : { ...resto, issPct }
}

/** Nulo é o campo que o contrato não tem: fica de fora do novo, e sai do que já existe. */
export function camposDoContrato(form: FormularioDoContrato, guardado: Partial<Contrato>, por: string, em: string) {
  const { clienteId, empresaId, descricao, valorMensalCentavos, diaVencimento, vigenciaInicio, vigenciaFim } = form
  const { reajusteIndice, status, observacao, postosDesvinculados, faturamentoAutomatico: automatico } = form
  // Both sides go through `planoDoContrato`, so a plan that still lives in the old material text
  // is compared in the same shape. An unchanged plan gets no revision, which lets `comoSeAbre`
  // call this with an empty author and time.
  const plano = revisarPlano(planoDoContrato(guardado), planoDoContrato({ planoOperacional: form.plano }), por, em)
  // `faturamento` and `fiscal` start from the stored object, or subfields the form doesn't hold
  // would be lost. `fiscal` and `administracaoPublica` appear only if set now or stored before, so
  // clearing one writes '' or false instead of silently keeping the old value. Address rows with
  // neither street nor posto are dropped.
  return {
    clienteId,
    empresaId,
    descricao,
    valorMensalCentavos,
    diaVencimento,
    vigenciaInicio,
    vigenciaFim,
    reajusteIndice,
    status,
    observacao,
    postosDesvinculados,
    apelidoPosto: form.apelidoPosto.trim(),
    funcoes: funcoesParaGravar(form.funcoes),
    material: materialDoContrato(plano, form.materialTetoCentavos),
    planoOperacional: plano,
    calendarioFaturamento: calendarioParaGravar({ calendarioFaturamento: form.calendario }),
    cobranca: cobrancaParaGravar(form),
    faturamento: {
      ...guardado.faturamento,
      contatoNome: form.faturamentoContato.trim(),
      email: form.faturamentoEmail.trim(),
      observacoes: form.faturamentoObs.trim(),
      automatico,
      emitirDireto: automatico && form.faturamentoEmitirDireto,
    },
    retencoes: form.retencoesLigadas ? retencoesParaGravar(form, guardado.retencoes) : null,
    enderecos: form.enderecos.filter(localQueFica),
    ...((form.administracaoPublica || guardado.administracaoPublica) && {
      administracaoPublica: form.administracaoPublica,
    }),
    ...((form.fiscalServicoId || guardado.fiscal) && {
      fiscal: { ...guardado.fiscal, servicoId: form.fiscalServicoId },
    }),
  }
}
