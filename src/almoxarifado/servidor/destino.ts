import { ErroDaNuvem, recusa } from '@nuvem/comum/erros'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { empresaNoDia } from '@/cadastro/contrato/empresaDeOrigem'
import type { Cliente, Funcionario } from '@/cadastro/tipos'
import { trabalhaSoPorDiaria } from '@/cadastro/vinculo'
import type { Dia } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { naData } from '@/data/passado/passado'
import { lotacaoAtivaDaPessoa } from '@/escalas/jornada/lotacao'
import { lotacaoNoPeriodo } from '@/escalas/jornada/lotacaoNoPeriodo'
import type { Lotacao, Posto } from '@/escalas/tipos'
import { SEM_VINCULO } from '@/sessao/permissoes/dados'
import { estaAoAlcance } from '@/sessao/permissoes/limites'
import { conferirLimites } from '@/sessao/servidor/limites'
import { pessoaComoDestino, postoComoDestino } from '../saldos/destinos'
import { idDaPosse, type PosseGuardada } from '../saldos/posseGuardada'
import type { DestinoDoAlmoxarifado } from '../tiposDoMaterial'
import { alcancarPessoa } from './alcancarPessoa'

export interface DestinoConferido {
  destino: DestinoDoAlmoxarifado
  freelancer: boolean
  /** O que já não é como quando o material mudou de mãos. */
  paraConferir?: string
}

/** Recusa quem não alcança a pessoa ou o posto. */
export async function alcancarDestino(
  contexto: Pick<Contexto, 'banco' | 'ator'>,
  destino: DestinoDoAlmoxarifado | null | undefined,
): Promise<void> {
  if (destino?.tipo === 'pessoa') await alcancarPessoa(contexto, destino.funcionarioId)
  if (destino?.tipo === 'posto') await conferirLimites(contexto, { posto: destino.postoId })
}

type QuemPede = Pick<Contexto, 'banco' | 'ator'>

async function lerPosto({ banco, ator }: QuemPede, postoId: string, dia: Dia | undefined) {
  const raiz = `orgs/${ator.orgId}`
  const deHoje = await banco.ler<Posto>(`${raiz}/postos/${postoId}`)
  const posto = deHoje && dia ? naData(deHoje, dia) : deHoje
  const cliente = posto?.clienteId ? await banco.ler<Cliente>(`${raiz}/clientes/${posto.clienteId}`) : null
  return posto && { posto, cliente }
}

const POSTO_APAGADO = 'Este posto foi apagado.'

/** Fica com o nome que o aparelho mandou, e com o cliente do que já tinha recebido. */
async function postoApagado(
  { banco, ator }: QuemPede,
  { postoId, nome }: Extract<DestinoDoAlmoxarifado, { tipo: 'posto' }>,
): Promise<DestinoConferido> {
  const posse = await banco.ler<PosseGuardada>(
    `orgs/${ator.orgId}/almox_posses/${idDaPosse({ tipo: 'posto', id: postoId })}`,
  )
  const antes = posse?.destino.tipo === 'posto' ? posse.destino : null
  const { clienteId = null, clienteNome = '' } = antes ?? {}
  return {
    destino: { tipo: 'posto', postoId, nome: nome || antes?.nome || 'Posto apagado', clienteId, clienteNome },
    freelancer: false,
    paraConferir: POSTO_APAGADO,
  }
}

/** A ficha que ficou com a história de outra responde por ela. */
async function fichaQueFicou({ banco, ator }: QuemPede, id: string): Promise<Funcionario | null> {
  const fichas = `orgs/${ator.orgId}/funcionarios` as const
  const [fica] = await banco.buscar<Funcionario>(fichas, {
    filtros: [['juntouFichas', 'array-contains', id]],
    limite: 1,
  })
  return fica ?? banco.ler<Funcionario>(`${fichas}/${id}`)
}

async function pessoaNoDia(contexto: QuemPede, pessoa: Funcionario, dia: Dia | undefined): Promise<DestinoConferido> {
  const { banco, ator } = contexto
  const escalas = await banco.buscar<Lotacao>(`orgs/${ator.orgId}/escalas`, {
    filtros: [['funcionarioId', '==', pessoa.id]],
  })
  const lotacao =
    dia && dia < hoje()
      ? lotacaoNoPeriodo(escalas, pessoa, { de: dia, ate: dia })
      : lotacaoAtivaDaPessoa(escalas, pessoa.id)
  const ondeTrabalha = lotacao?.postoId ? await lerPosto(contexto, lotacao.postoId, dia) : null
  // É a empresa do comprovante: a que a pessoa tinha ao receber.
  const empresaId = dia ? empresaNoDia(pessoa, dia) : pessoa.empresaId
  return {
    destino: pessoaComoDestino({ ...pessoa, empresaId }, ondeTrabalha?.posto),
    freelancer: trabalhaSoPorDiaria(pessoa, escalas),
  }
}

/** Quem pediu para ser esquecido não volta por um documento atrasado; o material, esse, saiu. */
export const PESSOA_APAGADA: DestinoDoAlmoxarifado = { tipo: 'setor', nome: 'Pessoa apagada' }

/**
 * O destino do que esperou pela rede, sem ver quem o pede: valem o posto e o cliente do dia em que o material mudou de mãos, e
 * o que se apagou desde então não recusa nada.
 */
export async function destinoNoDia(
  contexto: QuemPede,
  pedido: DestinoDoAlmoxarifado,
  dia: Dia,
): Promise<DestinoConferido> {
  if (pedido.tipo === 'setor') return { destino: { tipo: 'setor', nome: pedido.nome }, freelancer: false }
  if (pedido.tipo === 'posto') {
    const lido = await lerPosto(contexto, pedido.postoId, dia)
    return lido
      ? { destino: postoComoDestino(lido.posto, lido.cliente), freelancer: false }
      : postoApagado(contexto, pedido)
  }
  const pessoa = await fichaQueFicou(contexto, pedido.funcionarioId)
  return pessoa ? pessoaNoDia(contexto, pessoa, dia) : { destino: PESSOA_APAGADA, freelancer: false }
}

/** O mesmo, se quem pede ainda alcança a pessoa ou o posto. */
export async function conferirDestinoNoDia(
  contexto: QuemPede,
  pedido: DestinoDoAlmoxarifado,
  dia: Dia,
): Promise<DestinoConferido> {
  const conferido = await destinoNoDia(contexto, pedido, dia)
  const { destino, paraConferir } = conferido
  if (destino.tipo !== 'posto' || paraConferir !== POSTO_APAGADO) {
    await alcancarDestino(contexto, destino)
    return conferido
  }
  // Sem se saber de que cliente era, só passa quem cuida de todos.
  const dados = { clienteId: destino.clienteId ?? SEM_VINCULO }
  if (!estaAoAlcance('postos', contexto.ator, { id: destino.postoId, dados }))
    throw new ErroDaNuvem('permission-denied', 'Seu acesso não alcança este posto.')
  return conferido
}

/** Põe no destino os nomes de hoje, se quem pede o alcança. */
export async function conferirDestino(contexto: QuemPede, pedido: DestinoDoAlmoxarifado): Promise<DestinoConferido> {
  await alcancarDestino(contexto, pedido)
  if (pedido.tipo === 'setor') return { destino: { tipo: 'setor', nome: pedido.nome }, freelancer: false }
  if (pedido.tipo === 'posto') {
    const lido = await lerPosto(contexto, pedido.postoId, undefined)
    if (!lido) throw recusa('Este posto não está mais no cadastro.')
    return { destino: postoComoDestino(lido.posto, lido.cliente), freelancer: false }
  }
  const { banco, ator } = contexto
  const pessoa = await banco.ler<Funcionario>(`orgs/${ator.orgId}/funcionarios/${pedido.funcionarioId}`)
  if (!pessoa) throw recusa('Esta pessoa não está mais no cadastro.')
  return pessoaNoDia(contexto, pessoa, undefined)
}
