import type { EventoEsocial } from '../../tipos'
import type { Mesa } from './mesa'
import { tipoDoCodigo } from './tipoDeEvento'

type Refeito = Pick<EventoEsocial<object>, 'entrada' | 'referencia' | 'rotulo' | 'competencia' | 'origem' | 'operacao'>

/** O conteúdo que o evento teria com o cadastro de agora; nulo quando o código não sai do cadastro. */
export async function refazerDoCadastro(
  mesa: Mesa,
  anterior: EventoEsocial & { empresaId: string },
): Promise<Refeito | null> {
  const { empresaId, codigo, referencia = {}, origem } = anterior
  const empresa = await mesa.empresa(empresaId)
  const ambiente = await mesa.ambienteLigado(empresaId)
  const novo = await (await tipoDoCodigo(codigo)).preparar?.({ empresa, ambiente, referencia, origem, anterior }, mesa)
  if (!novo) return null
  const { entrada, rotulo, competencia } = novo
  // A inclusão recusada por já estar no governo volta como alteração.
  const operacao = (!anterior.substitui && novo.operacao) || anterior.operacao
  return { entrada, rotulo, competencia, operacao, referencia: novo.referencia, origem: novo.origem ?? origem ?? null }
}
