import type { Funcionario } from '@/cadastro/tipos'
import { bloqueioDaConvivencia } from '../../empregador/convivencia'
import type { MesaDoEsocial } from '../../eventos/servidor/mesa'
import { retirarEvento } from '../../eventos/servidor/rascunhos'
import { SITUACOES_PARADAS } from '../../eventos/situacoes'
import { RecusaDoEsocial } from '../../pendencia'
import type { EventoEsocial } from '../../tipos'
import { lerVinculo } from './vinculo'

/** Quem o servidor acompanha sozinho: ninguém com o eSocial desligado, ou ainda a cargo do sistema anterior. */
export const pessoaAcompanhada = async (mesa: MesaDoEsocial, funcionarioId: string) =>
  acompanhadaNoVinculo(mesa, await mesa.ler<Funcionario>('funcionarios', funcionarioId))

export async function acompanhadaNoVinculo(mesa: MesaDoEsocial, ficha: Funcionario | null) {
  if (!ficha?.empresaId || ficha.contratacaoCancelada) return null
  const ambiente = await mesa.ambiente(ficha.empresaId)
  if (ambiente === 'desligado') return null
  const empresa = await mesa.empresa(ficha.empresaId)
  if (bloqueioDaConvivencia({ ambiente, esocialDaEmpresa: empresa.esocial, codigo: 'S-2200' })) return null
  return { ficha, empresa, ambiente, ...(await lerVinculo(mesa, ficha, empresa.id, ambiente)) }
}

/** Ninguém espera a resposta de um gatilho: o que falta aparece quando alguém pedir o evento. */
export const semRecusar = <T>(trabalho: Promise<T>): Promise<T | RecusaDoEsocial> =>
  trabalho.catch(erro => {
    if (erro instanceof RecusaDoEsocial) return erro
    throw erro
  })

/** O governo não o tem, e a fila não está com ele. */
export const estaParado = ({ situacao, emDuvida }: EventoEsocial<object>): boolean =>
  SITUACOES_PARADAS.includes(situacao) && !emDuvida

/** Só da que o servidor pediu sozinho, por esse motivo: a que alguém pediu fica. */
export async function desistirDaExclusao(
  mesa: MesaDoEsocial,
  { id }: EventoEsocial,
  eventos: readonly EventoEsocial[],
  motivo: string,
  porque: string,
): Promise<void> {
  const exclusao = eventos.find(um => um.referencia?.eventoExcluidoId === id && um.motivo === motivo && estaParado(um))
  if (exclusao) await retirarEvento(mesa, exclusao, 'cancelado', porque)
}
