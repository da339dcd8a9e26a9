import { recusa } from '@nuvem/comum/erros'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import type { Cliente, Funcionario } from '@/cadastro/tipos'
import { ehFreelancer, temEscalaDeFreelancer } from '@/cadastro/vinculo'
import { lotacaoAtivaDaPessoa } from '@/escalas/jornada/lotacao'
import type { Lotacao, Posto } from '@/escalas/tipos'
import { conferirLimites } from '@/sessao/servidor/limites'
import { pessoaComoDestino, postoComoDestino } from '../saldos/destinos'
import type { DestinoDoAlmoxarifado } from '../tiposDoMaterial'
import { alcancarPessoa } from './alcancarPessoa'

export interface DestinoConferido {
  destino: DestinoDoAlmoxarifado
  freelancer: boolean
}

/** Recusa quem não alcança a pessoa ou o posto. */
export async function alcancarDestino(
  contexto: Pick<Contexto, 'banco' | 'ator'>,
  destino: DestinoDoAlmoxarifado | null | undefined,
): Promise<void> {
  if (destino?.tipo === 'pessoa') await alcancarPessoa(contexto, destino.funcionarioId)
  if (destino?.tipo === 'posto') await conferirLimites(contexto, { posto: destino.postoId })
}

/** Põe no destino os nomes de hoje, se quem pede o alcança. */
export async function conferirDestino(
  contexto: Pick<Contexto, 'banco' | 'ator'>,
  pedido: DestinoDoAlmoxarifado,
): Promise<DestinoConferido> {
  const { banco, ator } = contexto
  const raiz = `orgs/${ator.orgId}`
  const lerPosto = async (postoId: string) => {
    const posto = await banco.ler<Posto>(`${raiz}/postos/${postoId}`)
    const cliente = posto?.clienteId ? await banco.ler<Cliente>(`${raiz}/clientes/${posto.clienteId}`) : null
    return posto && { posto, cliente }
  }

  await alcancarDestino(contexto, pedido)
  if (pedido.tipo === 'setor') return { destino: { tipo: 'setor', nome: pedido.nome }, freelancer: false }

  if (pedido.tipo === 'posto') {
    const lido = await lerPosto(pedido.postoId)
    if (!lido) throw recusa('Este posto não está mais no cadastro.')
    const { posto, cliente } = lido
    return { destino: postoComoDestino(posto, cliente), freelancer: false }
  }

  const [pessoa, escalas] = await Promise.all([
    banco.ler<Funcionario>(`${raiz}/funcionarios/${pedido.funcionarioId}`),
    banco.buscar<Lotacao>(`${raiz}/escalas`, { filtros: [['funcionarioId', '==', pedido.funcionarioId]] }),
  ])
  if (!pessoa) throw recusa('Esta pessoa não está mais no cadastro.')
  const lotacao = lotacaoAtivaDaPessoa(escalas, pessoa.id)
  const ondeTrabalha = lotacao && (await lerPosto(lotacao.postoId))
  return {
    destino: pessoaComoDestino(pessoa, ondeTrabalha?.posto),
    freelancer: ehFreelancer(pessoa) || temEscalaDeFreelancer(pessoa.id, escalas),
  }
}
