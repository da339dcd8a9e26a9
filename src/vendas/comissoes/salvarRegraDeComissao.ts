/*
 * Carries a commission rule from storage to the form and back. abrirRegra fills the form,
 * errosDaRegra checks it against the rules and contracts that already exist, and camposDaRegra
 * normalises it for writing. salvarRegraDeComissao then adds a new rule or records an edit
 * together with the day from which it holds. It does not call errosDaRegra itself, so the caller
 * has to check the form first.
 */
import type { ValeDesde } from '@nuvem/comum/anteriores'
import type { Mes } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { addItem } from '@/data/gravacao/itens'
import { desdeQuandoAoAbrir } from '@/data/ui/formulario/respostaDesdeQuando'
import type { Contrato } from '@/faturamento/tipos'
import { REGRA_PADRAO } from './regraEfetiva'
import type { RegraDeComissao } from './tipos'

const COLECAO = 'comissoes_regras'

export type FormularioDaRegra = Omit<RegraDeComissao, 'id' | 'contratoId' | 'desligadoEm' | 'tetoNoMesCentavos'> & {
  contratoId: string
  desligadoEm: string
  tetoNoMesCentavos: number
}

export function abrirRegra(regra: Partial<RegraDeComissao> | null): FormularioDaRegra {
  // The stored rule is spread last and wins over the defaults. Null and absent values become '' or
  // 0 below, and camposDaRegra turns the empty leaving date and ceiling back into null.
  const { id: _, ...guardada } = { vendedorId: '', vendedorNome: '', ...REGRA_PADRAO, ...regra }
  return {
    ...guardada,
    contratoId: regra?.contratoId ?? '',
    desligadoEm: regra?.desligadoEm ?? '',
    tetoNoMesCentavos: regra?.tetoNoMesCentavos ?? 0,
  }
}

interface JaExiste {
  /** O id da regra que se edita. */
  editada?: string
  regras: readonly RegraDeComissao[]
  contratos: readonly Pick<Contrato, 'id' | 'vendedorId' | 'vendedorNome'>[]
}

/** Duas regras em vigor para o mesmo: só uma valeria, e a tela diria que valem as duas. */
function outraEmVigor({ vendedorId, contratoId }: FormularioDaRegra, { editada, regras }: JaExiste): string | false {
  // A contract takes one active rule whoever the seller is, while a general rule clashes only with
  // another general rule of the same seller. The rule being edited is skipped, or it would clash
  // with itself.
  const outra = regras.find(
    regra =>
      regra.ativo &&
      regra.id !== editada &&
      (regra.contratoId ?? '') === contratoId &&
      (contratoId || regra.vendedorId === vendedorId),
  )
  if (!outra) return false
  const qual = contratoId
    ? `Este contrato já tem uma regra em vigor, a de ${outra.vendedorNome}.`
    : `${outra.vendedorNome} já tem uma regra em vigor para todos os contratos.`
  return `${qual} Mude aquela, ou desligue-a antes.`
}

/**
 * A contract that names no seller accepts anyone; the refusal needs a recorded seller different
 * from the one in the form.
 */
function vendidoPorOutro({ vendedorId, contratoId }: FormularioDaRegra, { contratos }: JaExiste): string | false {
  const contrato = contratos.find(({ id }) => id === contratoId)
  const deOutro = contrato?.vendedorId && contrato.vendedorId !== vendedorId
  return (
    !!deOutro &&
    `Quem vendeu este contrato foi ${contrato.vendedorNome || 'outra pessoa'}, e a comissão é de quem vende.`
  )
}

/**
 * Each field holds a message or false. Clashes are checked only for an active rule, so one that is
 * switched off can still be saved beside another.
 */
export const errosDaRegra = (form: FormularioDaRegra, jaExiste: JaExiste) => ({
  vendedorId:
    (!form.vendedorId && 'Escolha quem recebe a comissão.') ||
    (form.ativo && (outraEmVigor(form, jaExiste) || vendidoPorOutro(form, jaExiste))),
  percentualPct:
    !(form.percentualPct > 0) &&
    form.base !== 'assinatura' &&
    'Informe o percentual — regra com zero não paga nada e ainda parece configurada.',
})

/**
 * Values are brought into range here rather than refused: payment day 31 becomes 28, which exists
 * in every month, and 0 becomes 1. A ceiling of 0 is stored as null, meaning no ceiling.
 */
export const camposDaRegra = (form: FormularioDaRegra, nomeDe: (vendedorId: string) => string | undefined) => ({
  vendedorId: form.vendedorId,
  vendedorNome: form.vendedorNome || nomeDe(form.vendedorId) || form.vendedorId,
  ...(form.contratoId && { contratoId: form.contratoId }),
  ativo: form.ativo,
  base: form.base,
  percentualPct: form.percentualPct,
  prazoMeses: Math.max(0, Math.round(form.prazoMeses)),
  aoDesligar: form.aoDesligar,
  desligadoEm: form.desligadoEm || null,
  diaDePagamento: Math.min(28, Math.max(1, Math.round(form.diaDePagamento))),
  tetoNoMesCentavos: form.tetoNoMesCentavos > 0 ? form.tetoNoMesCentavos : null,
  retencaoEntraNaBase: form.retencaoEntraNaBase,
})

/** De antes do mês que a pessoa tem à frente, nada muda. A regra feita neste mês ainda se está a acertar. */
function desdeQuandoMuda({ criadoEm }: RegraDeComissao, mesNaTela: Mes): ValeDesde {
  // Months written as YYYY-MM sort by date, so the earlier one is taken. With 2026-12 on screen in
  // November 2026 the change holds from 2026-11-01; with 2026-09 on screen, from 2026-09-01.
  const [mes] = [mesNaTela, hoje().slice(0, 7)].sort()
  return desdeQuandoAoAbrir(criadoEm) ?? `${mes}-01`
}

interface Pedido {
  /** Nula para criar uma. */
  guardada: RegraDeComissao | null
  form: FormularioDaRegra
  nomeDe: (vendedorId: string) => string | undefined
  /** O das comissões que estão na tela. */
  mes: Mes
}

export async function salvarRegraDeComissao({ guardada, form, nomeDe, mes }: Pedido): Promise<string> {
  const campos = camposDaRegra(form, nomeDe)
  if (guardada) {
    const agora = { ...campos, valeDesde: desdeQuandoMuda(guardada, mes) }
    // The stored rule goes through the same opening and normalising as the form, so a default
    // filled in on one side is filled in on the other and does not look like a change.
    await gravarEdicao(COLECAO, guardada.id, camposDaRegra(abrirRegra(guardada), nomeDe), agora)
  } else await addItem(COLECAO, campos)
  return 'Regra de comissão salva.'
}
