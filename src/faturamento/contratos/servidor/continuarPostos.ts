/*
 * Moves service posts between contracts when one contract takes over from another, and undoes it
 * when the earlier contract turns out not to have ended. Each exported function runs in a
 * transaction of its own and reads contracts, endings and posts again inside it. `quais` lets the
 * caller narrow which of the continuing posts are touched. Going forward, posts pass to the next
 * contract or are kept from closing; going back, the dated history of each post says whether it
 * belonged to the contract.
 */
import { SEMPRE } from '@nuvem/comum/anteriores'
import type { Filtro } from '@nuvem/comum/consulta'
import type { Banco, Transacao } from '@nuvem/servidor/banco'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { desdeQuandoVale, naData } from '@/data/passado/passado'
import { anotarDaRotina } from '@/data/servidor/trilha'
import type { Posto } from '@/escalas/tipos'
import type { Contrato } from '../../tipos'
import { acabaAntes, type EncerramentoDeContrato, ultimoDiaDeServico } from '../contratoSituacao'
import { type PostoQueContinua, postosQueContinuam } from '../postosQueContinuam'
import { manterPostoAberto } from './fecharPosto'

type Quais = (um: PostoQueContinua) => boolean

async function lerOsQueContinuam(t: Transacao, ambiente: string, quais: Quais) {
  const ler = <T>(colecao: string) => t.buscar<T>(`orgs/${ambiente}/${colecao}`)
  const encerramentos = await ler<EncerramentoDeContrato>('contratos_encerramentos')
  const oQueHa = { contratos: await ler<Contrato>('contratos'), encerramentos }
  return { encerramentos, continuam: postosQueContinuam(await ler<Posto>('postos'), oQueHa).filter(quais) }
}

function mudarDeContrato(t: Transacao, ambiente: string, posto: Posto, contratoId: string, valeDesde: Dia) {
  // `valeDesde` dates the change, so days before it still answer with the old contract.
  t.atualizar(`orgs/${ambiente}/postos/${posto.id}`, { contratoId, valeDesde })
  anotarDaRotina(t, ambiente, {
    acao: 'alteracao',
    colecao: 'postos',
    docId: posto.id,
    antes: posto,
    depois: { ...posto, contratoId },
  })
}

/** O posto fica com o contrato que o continua, desde o dia; o que é de antes dele não muda. */
export const continuarPostos = (banco: Banco, ambiente: string, quais: Quais): Promise<void> =>
  banco.transacao(async t => {
    const { continuam } = await lerOsQueContinuam(t, ambiente, quais)
    for (const { posto, contrato, dia } of continuam) mudarDeContrato(t, ambiente, posto, contrato.id, dia)
  })

interface FimDoContrato {
  contrato: Contrato
  encerramentos: readonly EncerramentoDeContrato[]
}

/**
 * Prolongado o contrato, ou voltando-se atrás no fim dele, os postos que por ele ter acabado passaram a outro nunca deixaram de ser
 * seus. `comoEra` diz o contrato de antes dessa mudança.
 */
export const devolverPostos = (
  banco: Banco,
  ambiente: string,
  contratoId: string,
  comoEra: (agora: FimDoContrato) => FimDoContrato,
): Promise<void> =>
  banco.transacao(async t => {
    const raiz = `orgs/${ambiente}`
    const contratos = mapaPorId(await t.buscar<Contrato>(`${raiz}/contratos`))
    const contrato = contratos.get(contratoId)
    if (!contrato) return
    const filtros = [['contratoId', '==', contratoId]] satisfies Filtro[]
    const agora = {
      contrato,
      encerramentos: await t.buscar<EncerramentoDeContrato>(`${raiz}/contratos_encerramentos`, { filtros }),
    }
    // The same question is put to two states of the contract, the present one and the one
    // `comoEra` rebuilds.
    const acabou = (um: FimDoContrato, dia: Dia) => acabaAntes(um.contrato, um.encerramentos, dia)
    for (const posto of await t.buscar<Posto>(`${raiz}/postos`)) {
      const dia = desdeQuandoVale(posto, 'contratoId')
      // The day before the link took effect tells whose post it was: linked since 1 April, it must
      // have had this contract on 31 March. With SEMPRE there is no earlier day to look at.
      if (dia === SEMPRE || naData(posto, somarDias(dia, -1)).contratoId !== contratoId) continue
      // The present contract must list the post among its addresses; a post moved for another
      // reason stays where it is.
      const continuava = contratos.get(posto.contratoId ?? '')?.enderecos?.some(({ postoId }) => postoId === posto.id)
      // Both halves are needed: the contract used to end before that day, and no longer does.
      if (continuava && acabou(comoEra(agora), dia) && !acabou(agora, dia))
        mudarDeContrato(t, ambiente, posto, contratoId, dia)
    }
  })

/** O que se disse fechar com o contrato de antes não fecha, se outro o continua. */
export const manterOsQueContinuam = (banco: Banco, ambiente: string, quais: Quais): Promise<void> =>
  banco.transacao(async t => {
    const { encerramentos, continuam } = await lerOsQueContinuam(t, ambiente, quais)
    for (const { posto, era } of continuam) {
      const fim = ultimoDiaDeServico(encerramentos.filter(({ contratoId }) => contratoId === era.id))
      // The closing day is the one after the last day of service: service until 30 April means a
      // closing on 1 May.
      if (fim) manterPostoAberto(t, { ambiente, posto, dia: somarDias(fim, 1) })
    }
  })
