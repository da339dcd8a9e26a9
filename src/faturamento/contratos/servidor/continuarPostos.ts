import type { Banco, Transacao } from '@nuvem/servidor/banco'
import { somarDias } from '@/data/calendario/dias'
import { anotarDaRotina } from '@/data/servidor/trilha'
import type { Posto } from '@/escalas/tipos'
import type { Contrato } from '../../tipos'
import { type EncerramentoDeContrato, ultimoDiaDeServico } from '../contratoSituacao'
import { type PostoQueContinua, postosQueContinuam } from '../postosQueContinuam'
import { manterPostoAberto } from './fecharPosto'

type Quais = (um: PostoQueContinua) => boolean

async function lerOsQueContinuam(t: Transacao, ambiente: string, quais: Quais) {
  const ler = <T>(colecao: string) => t.buscar<T>(`orgs/${ambiente}/${colecao}`)
  const encerramentos = await ler<EncerramentoDeContrato>('contratos_encerramentos')
  const oQueHa = { contratos: await ler<Contrato>('contratos'), encerramentos }
  return { encerramentos, continuam: postosQueContinuam(await ler<Posto>('postos'), oQueHa).filter(quais) }
}

/** O posto fica com o contrato que o continua, desde o dia; o que é de antes dele não muda. */
export const continuarPostos = (banco: Banco, ambiente: string, quais: Quais): Promise<void> =>
  banco.transacao(async t => {
    const { continuam } = await lerOsQueContinuam(t, ambiente, quais)
    for (const { posto, contrato, dia } of continuam) {
      const mudanca = { contratoId: contrato.id }
      t.atualizar(`orgs/${ambiente}/postos/${posto.id}`, { ...mudanca, valeDesde: dia })
      anotarDaRotina(t, ambiente, 'alteracao', 'postos', posto.id, posto, { ...posto, ...mudanca })
    }
  })

/** O que se disse fechar com o contrato de antes não fecha, se outro o continua. */
export const manterOsQueContinuam = (banco: Banco, ambiente: string, quais: Quais): Promise<void> =>
  banco.transacao(async t => {
    const { encerramentos, continuam } = await lerOsQueContinuam(t, ambiente, quais)
    for (const { posto, era } of continuam) {
      const fim = ultimoDiaDeServico(encerramentos.filter(({ contratoId }) => contratoId === era.id))
      if (fim) manterPostoAberto(t, { ambiente, posto, dia: somarDias(fim, 1) })
    }
  })
