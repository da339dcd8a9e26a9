import { CAMPO_ID } from '@nuvem/comum/consulta'
import type { Transacao } from '@nuvem/servidor/banco'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import type { Ator } from '@/sessao/permissoes/ator'
import type { Despesa, EscritaDeDespesa, OperacaoEmDespesa, RespostaDasDespesas } from '../despesa'
import { recusaDaDespesa } from '../pagar/recusaDaDespesa'

/** Só com o ambiente, é o servidor que age sozinho. */
type Autor = Ator | Pick<Ator, 'orgId'>

const SEM_APROVACAO = { aprovacao1: null, aprovadoPor: null, aprovadoPorUid: null, aprovadoEm: null }

export async function lerDespesas(t: Transacao, ambiente: string, ids: string[]): Promise<Map<string, Despesa>> {
  const lidas = await t.buscar<Despesa>(`orgs/${ambiente}/despesas`, { filtros: [[CAMPO_ID, 'in', ids]] })
  return new Map(lidas.map(despesa => [despesa.id, despesa]))
}

function camposAGravar({ campos }: EscritaDeDespesa, atual: Despesa | undefined, ator: Autor) {
  const previsto = campos.dataVencimento && { previstoPara: campos.dataVencimento }
  if (!atual) return { status: 'Pendente', ...previsto, ...campos, criadoPorUid: 'uid' in ator ? ator.uid : '' }
  // Quem aprovou, aprovou outro valor, ou o que o pedido de benefício era antes de mudar.
  const outroValor = (campos.valorCentavos ?? atual.valorCentavos) !== atual.valorCentavos
  const outroPedido = !!atual.beneficioPedido && !('uid' in ator)
  const adiada = atual.previstoPara !== atual.dataVencimento
  return {
    ...(!adiada && previsto),
    ...campos,
    ...((outroValor || outroPedido) && (atual.aprovadoPor || atual.aprovacao1) && SEM_APROVACAO),
  }
}

/** Toda conta a pagar passa por aqui, no commit de quem chama. A recusa de uma não segura as outras. */
export async function gravarDespesas(
  t: Transacao,
  ator: Autor,
  operacoes: readonly OperacaoEmDespesa[],
): Promise<RespostaDasDespesas> {
  const raiz = `orgs/${ator.orgId}`
  const config = await t.ler<{ fechadoAte?: string }>(`${raiz}/config/dp`)
  const guardadas = await lerDespesas(
    t,
    ator.orgId,
    operacoes.map(({ id }) => id),
  )
  const resposta: RespostaDasDespesas = { ids: [], recusas: [] }
  for (const operacao of operacoes) {
    const { id } = operacao
    const [atual, caminho] = [guardadas.get(id), `${raiz}/despesas/${id}`]
    const erro = recusaDaDespesa(operacao, atual, config?.fechadoAte)
    if (erro) {
      resposta.recusas.push({ id, erro })
      continue
    }
    resposta.ids.push(id)
    if (operacao.op === 'apagar') {
      t.apagar(caminho)
      if ('uid' in ator) anotarNaTrilha(t, ator, 'exclusao', 'despesas', id, atual ?? null, null)
      continue
    }
    const campos = camposAGravar(operacao, atual, ator)
    if (atual) t.atualizar(caminho, { ...campos, atualizadoEm: new Date() })
    else t.criar(caminho, { ...campos, criadoEm: new Date() })
    if ('uid' in ator)
      anotarNaTrilha(t, ator, atual ? 'alteracao' : 'criacao', 'despesas', id, atual ?? null, { ...atual, ...campos })
  }
  return resposta
}
