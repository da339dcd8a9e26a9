import { CAMPO_ID } from '@nuvem/comum/consulta'
import { recusa, recusarSe } from '@nuvem/comum/erros'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { postosAtivos } from '@/cadastro/organizacao/situacaoDoPosto'
import { DIAS_DO_RASTRO } from '@/comunicacao/posicao/historico'
import { type Dia, diasEntre, ehDiaIso, type Periodo, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { type ComPassado, naData, tudoOQueValeu } from '@/data/passado/passado'
import type { Posto } from '@/escalas/tipos'
import { type EncerramentoDeContrato, encerrouAntes } from '@/faturamento/contratos/contratoSituacao'
import type { Contrato } from '@/faturamento/tipos'
import type { Ator } from '@/sessao/permissoes/ator'
import { podeAbrir } from '@/sessao/permissoes/decidir'
import { estaAoAlcance } from '@/sessao/permissoes/limites'
import { conferirLimites } from '@/sessao/servidor/limites'

export const umDia = z.string().refine(ehDiaIso, 'Confira os dias do período.')

export const abre =
  (tela: string) =>
  ({ role, permissoes, isSuperAdmin }: Ator): boolean =>
    podeAbrir(role, tela, permissoes, isSuperAdmin)

export function conferirPeriodo(de: Dia, ate: Dia, maximo: number): void {
  recusarSe(ate < de && 'A data final vem antes da inicial.')
  recusarSe(diasEntre(de, ate)! >= maximo && `Escolha até ${maximo} dias.`)
}

/** Quem é cliente só vê o que é seu, peça o que pedir; a equipe escolhe de quem, dentro dos seus limites. */
export async function clienteDoPedido(contexto: Pick<Contexto, 'banco' | 'ator'>, pedido?: string): Promise<string> {
  const { role, perfil } = contexto.ator
  if (role === 'Cliente') {
    if (!perfil?.clienteId) throw recusa('O seu acesso ainda não está ligado a um cliente. Fale com quem o criou.')
    return perfil.clienteId
  }
  if (!pedido) throw recusa('Escolha o cliente.')
  await conferirLimites(contexto, { cliente: pedido })
  return pedido
}

/** Quem os teve, dos que já foram de mais de um cliente. */
function quemJaTeve(registro: { clienteId?: string | null } & ComPassado): readonly unknown[] | null {
  const clientes = tudoOQueValeu(registro, 'clienteId')
  return clientes.length > 1 ? clientes : null
}

async function queSaoOuForamDele<T extends { id: string }>(
  { banco, ator }: Pick<Contexto, 'banco' | 'ator'>,
  colecao: 'postos' | 'contratos',
  clienteId: string,
): Promise<T[]> {
  const caminho = `orgs/${ator.orgId}/${colecao}`
  const passaram = await banco.naMemoria(caminho, quemJaTeve)
  const foram = [...passaram].flatMap(([id, clientes]) => (clientes.includes(clienteId) ? id : []))
  const [sao, eram] = await Promise.all([
    banco.buscar<T>(caminho, { filtros: [['clienteId', '==', clienteId]] }),
    foram.length ? banco.buscar<T>(caminho, { filtros: [[CAMPO_ID, 'in', foram]] }) : [],
  ])
  return [...mapaPorId([...sao, ...eram]).values()]
}

/** Um posto passa de um cliente a outro, e cada um só vê nele os dias que foram seus. */
export const eraDoCliente = (posto: Posto, clienteId: string, dia: Dia): boolean =>
  naData(posto, dia).clienteId === clienteId

/** Os postos que foram do cliente em algum dia do período, e que esta pessoa alcança; com `escolhidos`, só esses. */
export async function postosDoCliente(
  contexto: Pick<Contexto, 'banco' | 'ator'>,
  clienteId: string,
  { de, ate }: Periodo,
  escolhidos: readonly string[] = [],
): Promise<Posto[]> {
  const postos = await queSaoOuForamDele<Posto & ComPassado>(contexto, 'postos', clienteId)
  return postos.filter(posto => {
    const mudou = (posto.anteriores ?? []).map(anterior => somarDias(anterior.ate, 1))
    const dias = [de, ...mudou.filter(dia => dia > de && dia <= ate)]
    return (
      (!escolhidos.length || escolhidos.includes(posto.id)) &&
      dias.some(dia => eraDoCliente(posto, clienteId, dia)) &&
      estaAoAlcance('postos', contexto.ator, { id: posto.id, dados: { clienteId } })
    )
  })
}

/**
 * Os de que ainda se guarda por onde a equipe andou. Encerrados todos os contratos, isso já não é assunto do cliente: é a
 * equipe que ficou nos postos.
 */
export async function postosComEquipe(contexto: Pick<Contexto, 'banco' | 'ator'>, clienteId: string): Promise<Posto[]> {
  const { banco, ator } = contexto
  const eDele = (registro: Posto | Contrato) => naData(registro, hoje()).clienteId === clienteId
  const [postos, todos] = await Promise.all([
    postosDoCliente(contexto, clienteId, { de: somarDias(hoje(), -DIAS_DO_RASTRO), ate: hoje() }),
    queSaoOuForamDele<Contrato & ComPassado>(contexto, 'contratos', clienteId),
  ])
  // O que ainda lhe há de passar não diz nada de hoje.
  const contratos = todos.filter(
    contrato =>
      eDele(contrato) ||
      contrato.anteriores?.some(
        ({ campo, ate, valor }) => campo === 'clienteId' && valor === clienteId && ate < hoje(),
      ),
  )
  if (!contratos.length) return postosAtivos(postos)
  const encerramentos = agruparPor(
    await banco.buscar<EncerramentoDeContrato>(`orgs/${ator.orgId}/contratos_encerramentos`, {
      filtros: [['contratoId', 'in', contratos.map(({ id }) => id)]],
    }),
    ({ contratoId }) => contratoId,
  )
  const duram = contratos.filter(contrato => !encerrouAntes(contrato, encerramentos.get(contrato.id) ?? [], hoje()))
  // O contrato que passou a outro cliente só dá a este os dias dos postos que foram com ele.
  const serve = duram.some(eDele)
  return duram.length ? postosAtivos(postos).filter(posto => serve || !eDele(posto)) : []
}
