import { gravarEdicao } from '@/data/gravacao/edicao'
import { addItem } from '@/data/gravacao/itens'
import { REGRA_PADRAO } from './regraEfetiva'
import type { RegraDeComissao } from './tipos'

const COLECAO = 'comissoes_regras'

export type FormularioDaRegra = Omit<RegraDeComissao, 'id' | 'contratoId' | 'desligadoEm' | 'tetoNoMesCentavos'> & {
  contratoId: string
  desligadoEm: string
  tetoNoMesCentavos: number
}

export function abrirRegra(regra: Partial<RegraDeComissao> | null): FormularioDaRegra {
  const { id: _, ...guardada } = { vendedorId: '', vendedorNome: '', ...REGRA_PADRAO, ...regra }
  return {
    ...guardada,
    contratoId: regra?.contratoId ?? '',
    desligadoEm: regra?.desligadoEm ?? '',
    tetoNoMesCentavos: regra?.tetoNoMesCentavos ?? 0,
  }
}

export const errosDaRegra = ({ vendedorId, percentualPct, base }: FormularioDaRegra) => ({
  vendedorId: !vendedorId && 'Escolha quem recebe a comissão.',
  percentualPct:
    !(percentualPct > 0) &&
    base !== 'assinatura' &&
    'Informe o percentual — regra com zero não paga nada e ainda parece configurada.',
})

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

interface Pedido {
  /** Nula para criar uma. */
  guardada: RegraDeComissao | null
  form: FormularioDaRegra
  nomeDe: (vendedorId: string) => string | undefined
}

export async function salvarRegraDeComissao({ guardada, form, nomeDe }: Pedido): Promise<string> {
  const campos = camposDaRegra(form, nomeDe)
  if (guardada) await gravarEdicao(COLECAO, guardada.id, camposDaRegra(abrirRegra(guardada), nomeDe), campos)
  else await addItem(COLECAO, campos)
  return 'Regra de comissão salva.'
}
