import type { Mes } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { motivoDoErro } from '@/sessao/erros/frases'
import { GravacaoInterrompida, gravarLancamentos } from '../lancamentos/gravarLancamentos'
import type { Acerto } from './acertos'
import { type EscolhaDoAfastamento, propostasEscolhidas } from './linhaComplementarDaPessoa'
import type { PessoaComDiferencas } from './tipos'

interface Pedido extends EscolhaDoAfastamento {
  pessoas: readonly PessoaComDiferencas[]
  mesPago: Mes
  destino: Mes | null
  acertos: ReadonlyMap<string, Acerto[]>
}

const RECUSAS_A_VISTA = 3

/** O id sai do que a pessoa já tem acertado: duas abas que lançam a mesma diferença gravam um lançamento só. */
const lancamentosDe = (d: PessoaComDiferencas, destino: Mes, pedido: Pedido) =>
  propostasEscolhidas(d, pedido).map(({ natureza, valorCentavos, motivo }) => ({
    id: ['dif', pedido.mesPago, d.funcionarioId, natureza, pedido.acertos.get(d.funcionarioId)?.length ?? 0].join('_'),
    competencia: destino,
    empresaId: d.empresaId,
    funcionarioId: d.funcionarioId,
    funcionarioNome: d.funcionarioNome,
    natureza,
    valorCentavos,
    descricao: motivo,
    referencia: pedido.mesPago,
    origem: 'diferenca',
  }))

export async function lancarDiferencasNoMesSeguinte(pedido: Pedido): Promise<{ feito?: string; erro?: string }> {
  const { pessoas, mesPago, destino } = pedido
  if (!destino) return { erro: 'Não há folha aberta depois deste mês para receber a diferença.' }
  const lancamentos = new Map(pessoas.flatMap(d => lancamentosDe(d, destino, pedido)).map(l => [l.id, l]))
  try {
    const { ids, recusas } = await gravarLancamentos([...lancamentos.values()])
    const gente = new Set(ids.map(id => lancamentos.get(id)?.funcionarioId)).size
    const ditas = recusas
      .slice(0, RECUSAS_A_VISTA)
      .map(({ id, erro }) => `${lancamentos.get(id)?.funcionarioNome}: ${erro}`)
    const caladas = recusas.length - ditas.length
    return {
      ...(ids.length > 0 && {
        feito: `${ids.length} lançamento(s) de ${gente} pessoa(s) na folha de ${mesBr(destino)}. ${mesBr(mesPago)} continua como foi pago.`,
      }),
      ...(recusas.length > 0 && { erro: `Não lançado: ${ditas.join(' · ')}${caladas ? ` e mais ${caladas}` : ''}` }),
    }
  } catch (erro) {
    const entraram = erro instanceof GravacaoInterrompida ? erro.gravados.ids.length : 0
    return {
      erro: `Parou no meio (${entraram} lançado(s)): ${motivoDoErro(erro)}. O que já entrou aparece em Lançamentos de ${mesBr(destino)}; o resto continua aqui.`,
    }
  }
}
