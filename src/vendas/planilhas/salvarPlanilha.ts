import type { Cliente, Empresa } from '@/cadastro/tipos'
import { recusaDaTrava } from '@/data/contador/recusaDaTrava'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { addItem } from '@/data/gravacao/itens'
import { lerVersaoAnterior } from '@/data/gravacao/leituraAnterior'
import { juntarOuRecusar } from '@/data/gravacao/mudancasDaEdicao'
import { comIds } from '../precos/comIds'
import { calcularPlanilha, novaPlanilhaDeCusto } from './planilhaCusto'
import { type FuncaoDaPlanilha, type InsumoDaPlanilha, PLANILHAS_DE_CUSTO, type PlanilhaDeCusto } from './tipos'

type Campos = Omit<PlanilhaDeCusto, 'id'>

export type FormularioDaPlanilha = Required<
  Pick<
    Campos,
    | 'titulo'
    | 'status'
    | 'encargos'
    | 'simplesNacional'
    | 'cascata'
    | 'tributoPct'
    | 'kitsUniformePorAno'
    | 'observacao'
  >
> &
  Campos & {
    funcoes: (FuncaoDaPlanilha & { id: string })[]
    insumos: (InsumoDaPlanilha & { id: string })[]
    taxaUnicaPct: number | null
  }

export function abrirPlanilha(planilha: PlanilhaDeCusto | null): FormularioDaPlanilha {
  // Numa guardada, uma lista que falta está vazia: a de fábrica daria na janela um preço que a lista não tem.
  const { id: _, ...guardada } = planilha ? { funcoes: [], insumos: [], ...planilha } : { id: '', empresaId: '' }
  const completa = { observacao: '', ...novaPlanilhaDeCusto(), ...guardada } as FormularioDaPlanilha
  return { ...completa, funcoes: comIds(completa.funcoes), insumos: comIds(completa.insumos) }
}

/** A empresa traz o anexo dela e, quando se sabe o regime, os encargos que recolhe. */
export function escolherEmpresa(
  empresaId: string,
  empresas: readonly Pick<Empresa, 'id' | 'regimeTributario' | 'anexoSimples'>[],
): Pick<Campos, 'empresaId' | 'simplesNacional' | 'anexoSimples'> {
  const { regimeTributario, anexoSimples = '' } = empresas.find(({ id }) => id === empresaId) ?? {}
  // O anexo da empresa que lá estava não fica: vazio, vale o IV.
  return { empresaId, anexoSimples, ...(regimeTributario && { simplesNacional: regimeTributario === 'simples' }) }
}

export const errosDaPlanilha = ({ titulo, empresaId }: Pick<Campos, 'titulo' | 'empresaId'>, pedeEmpresa = false) => ({
  titulo: !titulo.trim() && 'Dê um nome à planilha (o cliente ou o posto).',
  empresaId: pedeEmpresa && !empresaId && 'Escolha a empresa que faz esta oferta.',
})

const camposDaPlanilha = (form: FormularioDaPlanilha, clientes: readonly Pick<Cliente, 'id' | 'nome'>[]) => ({
  ...form,
  titulo: form.titulo.trim(),
  // Quem não leu os clientes não apaga o nome que já lá está.
  clienteNome: form.clienteId ? (clientes.find(({ id }) => id === form.clienteId)?.nome ?? form.clienteNome ?? '') : '',
  totalCentavos: calcularPlanilha(form).totalCentavos,
})

interface Pedido {
  /** Nula para criar uma. */
  guardada: PlanilhaDeCusto | null
  aoAbrir: FormularioDaPlanilha
  form: FormularioDaPlanilha
  clientes: readonly Pick<Cliente, 'id' | 'nome'>[]
}

/** O total é o da planilha como fica, também com o que um colega mudou nela enquanto isso. */
async function editarPlanilha(id: string, aoAbrir: FormularioDaPlanilha, depois: FormularioDaPlanilha): Promise<void> {
  const agora = await lerVersaoAnterior(PLANILHAS_DE_CUSTO, id)
  const junta = agora ? juntarOuRecusar(aoAbrir, depois, abrirPlanilha(agora as unknown as PlanilhaDeCusto)) : depois
  const { totalCentavos } = calcularPlanilha(junta)
  await gravarEdicao(PLANILHAS_DE_CUSTO, id, aoAbrir, depois, { ler: abrirPlanilha, sempre: { totalCentavos } })
}

export async function salvarPlanilha({ guardada, aoAbrir, form, clientes }: Pedido): Promise<string> {
  const depois = camposDaPlanilha(form, clientes)
  const gravacao = guardada ? editarPlanilha(guardada.id, aoAbrir, depois) : addItem(PLANILHAS_DE_CUSTO, depois)
  await gravacao.catch(erro => {
    const recusada = { colecao: PLANILHAS_DE_CUSTO, antes: guardada, depois, oQue: 'salvar a planilha' }
    throw new Error(recusaDaTrava(erro, recusada))
  })
  return guardada ? 'Planilha atualizada.' : 'Planilha criada.'
}
