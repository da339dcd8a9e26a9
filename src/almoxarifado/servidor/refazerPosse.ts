import type { Banco, Transacao } from '@nuvem/servidor/banco'
import type { Dia } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { lotacaoAtivaDaPessoa, lotacaoEmVigor } from '@/escalas/jornada/lotacao'
import { umaLotacaoNoPeriodo } from '@/escalas/jornada/lotacaoNoPeriodo'
import { lotacoesVividas } from '@/escalas/jornada/lotacoesVividas'
import type { Lotacao } from '@/escalas/tipos'
import { postoComoDestino } from '../saldos/destinos'
import type { QuemTem } from '../saldos/posse'
import { idDaPosse, montarPosse, type PosseGuardada } from '../saldos/posseGuardada'
import { documentosDeQuemTem } from './documentosDeQuemTem'

type Destino = PosseGuardada['destino']

const lerPosto = (t: Transacao, raiz: string, postoId: string | undefined) =>
  postoId ? t.ler(`${raiz}/postos/${postoId}`) : null

async function daPessoaHoje(
  t: Transacao,
  raiz: string,
  destino: Extract<Destino, { tipo: 'pessoa' }>,
  ultimaEntrega: Dia | null,
): Promise<Destino> {
  const { funcionarioId } = destino
  const [ficha, escalas] = await Promise.all([
    t.ler(`${raiz}/funcionarios/${funcionarioId}`),
    t.buscar(`${raiz}/escalas`, { filtros: [['funcionarioId', '==', funcionarioId]] }),
  ])
  if (!ficha) return destino
  const comPosto = (lotacoes: readonly Lotacao[]) => lotacoes.filter(({ postoId }) => postoId)
  // De quem está em vários, o que lho deu; de quem já não tem nenhum, o último em que esteve desde que recebeu.
  const lotacao =
    escalas.find(um => um.postoId && um.postoId === destino.postoId && lotacaoEmVigor(um)) ??
    lotacaoAtivaDaPessoa(comPosto(escalas), funcionarioId) ??
    umaLotacaoNoPeriodo(comPosto(lotacoesVividas(escalas)), ficha, { de: ultimaEntrega ?? hoje(), ate: hoje() })
  const posto = await lerPosto(t, raiz, lotacao?.postoId)
  return {
    ...destino,
    empresaId: ficha.empresaId || null,
    ...(posto && { postoId: posto.id, postoNome: posto.nome, clienteId: posto.clienteId || null }),
  }
}

async function doPostoHoje(t: Transacao, raiz: string, destino: Extract<Destino, { tipo: 'posto' }>): Promise<Destino> {
  const posto = await lerPosto(t, raiz, destino.postoId)
  if (!posto) return destino
  const cliente = posto.clienteId ? await t.ler(`${raiz}/clientes/${posto.clienteId}`) : null
  return { ...destino, ...postoComoDestino(posto, cliente) } as Destino
}

/** O comprovante diz onde se recebeu; o que ainda se tem é da empresa, do posto e do cliente de agora, que são quem o cobra. */
const deQuemEHoje = (t: Transacao, raiz: string, { destino, ultimaEntrega }: PosseGuardada): Promise<Destino> =>
  destino.tipo === 'pessoa' ? daPessoaHoje(t, raiz, destino, ultimaEntrega) : doPostoHoje(t, raiz, destino)

/** Refaz do começo: os documentos podem chegar fora de ordem, e o estorno muda o que já passou. */
export const refazerPosse = (banco: Banco, orgId: string, dono: QuemTem): Promise<void> =>
  banco.transacao(async t => {
    const raiz = `orgs/${orgId}`
    const caminho = `${raiz}/almox_posses/${idDaPosse(dono)}` as const
    const posse = montarPosse(await documentosDeQuemTem(t, raiz, dono), dono, hoje())
    if (posse) {
      const { id: _, ...dados } = posse
      t.gravar(caminho, { ...dados, destino: await deQuemEHoje(t, raiz, posse) })
    } else t.apagar(caminho)
  })
