import type { Funcionario } from '@/cadastro/tipos'
import { ehDeContratoAnterior } from '../../admissao/contrato'
import type { EventoEsocial } from '../../tipos'
import type { MesaDoEsocial } from './mesa'
import { tipoDoCodigo } from './tipoDeEvento'

type Refeito = Pick<
  EventoEsocial<object>,
  'entrada' | 'referencia' | 'rotulo' | 'competencia' | 'origem' | 'operacao' | 'proximaTentativaEm'
>

/**
 * De quem já passou a outra empresa, ou foi readmitido, o cadastro de agora é o do contrato novo. A saída e o afastamento
 * acham sozinhos o do seu dia.
 */
export async function cadastroEhDoEvento(
  mesa: MesaDoEsocial,
  { codigo, empresaId, referencia }: EventoEsocial<object>,
): Promise<boolean> {
  if (!referencia?.funcionarioId || codigo === 'S-2299' || codigo === 'S-2230') return true
  const ficha = await mesa.ler<Funcionario>('funcionarios', referencia.funcionarioId)
  if (!ficha || ehDeContratoAnterior(ficha, referencia.matricula)) return false
  return (await mesa.doEmpregador(ficha.empresaId)).includes(empresaId ?? '')
}

/** O conteúdo que o evento teria com o cadastro de agora; nulo quando o código não sai do cadastro. */
export async function refazerDoCadastro(
  mesa: MesaDoEsocial,
  anterior: EventoEsocial & { empresaId: string },
): Promise<Refeito | null> {
  const { empresaId, codigo, referencia = {}, origem } = anterior
  const empresa = await mesa.empresa(empresaId)
  const ambiente = await mesa.ambienteLigado(empresaId)
  const novo = await (await tipoDoCodigo(codigo)).preparar?.({ empresa, ambiente, referencia, origem, anterior }, mesa)
  if (!novo) return null
  const { entrada, rotulo, competencia, proximaTentativaEm = null } = novo
  // A inclusão recusada por já estar no governo volta como alteração.
  const operacao = (!anterior.substitui && novo.operacao) || anterior.operacao
  const { referencia: refeita } = novo
  const daOrigem = novo.origem ?? origem ?? null
  return { entrada, rotulo, competencia, operacao, proximaTentativaEm, referencia: refeita, origem: daOrigem }
}
