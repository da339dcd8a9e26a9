/*
 * Decides whether the lock of an ambiente can come back on. In one transaction it reads the mark,
 * compares the open records with the values in force today, and stores what differs. The seals are
 * only gathered during the comparison, since they are due only if no divergence stays open; in
 * that case they are written together with the lock.
 */
import type { Banco, Transacao } from '@nuvem/servidor/banco'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { quantidadeComNome } from '@/data/calendario/textos'
import { ajustesDaCentral, chaveDoSelo } from '@/data/contador/mapeamentos'
import { marcaDoAmbiente, valoresPublicados } from '@/data/contador/servidor/publicados'
import { valoresDoDia } from '@/data/contador/vigencia'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { anotarNaCentral } from '../../servidor/trilhaDaCentral'
import { DIVERGENCIAS, type DivergenciaDaCentral } from '../../valores/tipos'
import { camposDoRegistro, estaEmAberto, selosDoCampo } from '../camposDoRegistro'
import { divergenciaDoCampo } from '../divergenciasDosCampos'
import { caminhoDoRegistro, gravarCampos, registrosDaCentral } from './registrosDaCentral'

/** Acerta as divergências com os campos de agora. Devolve quantas seguem abertas e os selos que a trava poria. */
async function conferirCampos(t: Transacao, orgId: string) {
  const colecao = `orgs/${orgId}/${DIVERGENCIAS}` as const
  const guardadas = await t.buscar<DivergenciaDaCentral>(colecao, { filtros: [['origem', '==', 'religada']] })
  // Each divergence found again leaves this map, so what remains after the loop no longer exists,
  // and those still open become resolvida.
  const porRever = mapaPorId(guardadas)
  const valores = valoresDoDia(await valoresPublicados(t, orgId), hoje())
  const selos = new Map<string, Record<string, unknown>>()
  let abertas = 0
  for (const alvo of await registrosDaCentral(t, orgId)) {
    if (!estaEmAberto(alvo.alcance, alvo.registro)) continue
    const doRegistro: Record<string, unknown> = {}
    selos.set(caminhoDoRegistro(orgId, alvo), doRegistro)
    for (const campo of camposDoRegistro(alvo, valores).filter(({ vigente }) => vigente)) {
      Object.assign(doRegistro, selosDoCampo(alvo.registro, campo))
      const achada = divergenciaDoCampo(alvo, campo, agoraEmISO())
      if (!achada) continue
      const { id, ...dados } = achada
      const antiga = porRever.get(id)
      porRever.delete(id)
      // An earlier decision holds only while both the published value and the one found are the
      // same. If a field accepted with 'IV' now says 'I-III', this gives false and the divergence
      // is stored again as open.
      const situacao =
        antiga?.valorId === achada.valorId && antiga?.encontrado === achada.encontrado && antiga?.situacao
      if (situacao === 'aceita') doRegistro[`${ajustesDaCentral}.${chaveDoSelo(campo.entrada.campo)}`] = true
      else abertas++
      // One already open and unchanged is not rewritten, so it keeps its original criadaEm.
      if (situacao !== 'aceita' && situacao !== 'aberta') t.gravar(`${colecao}/${id}`, dados)
    }
  }
  for (const { id, situacao } of porRever.values())
    if (situacao === 'aberta') t.atualizar(`${colecao}/${id}`, { situacao: 'resolvida' })
  return { abertas, selos }
}

/** Numa Central religada, a trava volta quando cada campo diz o que foi publicado, ou o contador aceitou a diferença. */
export const religarATrava = (banco: Banco, orgId: string): Promise<void> =>
  banco.semGuardas().transacao(async t => {
    const { acesso, trava, linhaDeBaseEm, motivo } = await marcaDoAmbiente(t, orgId)
    if (!acesso || trava || !linhaDeBaseEm) return
    const { abertas, selos } = await conferirCampos(t, orgId)
    const novo = abertas ? 'religada-com-divergencia' : 'trava-religada'
    // With divergences still open and the reason unchanged, stopping here keeps the date in the
    // mark and avoids a repeated trail entry on each check.
    if (novo === motivo && abertas) return
    if (!abertas) for (const [caminho, campos] of selos) gravarCampos(t, caminho, campos)
    t.mesclar(`orgs/${orgId}`, { centralContador: { trava: !abertas, motivo: novo, desde: agoraEmISO() } })
    const resumo = abertas
      ? `A trava espera o contador: ${quantidadeComNome(abertas, 'campo difere', 'campos diferem')} do publicado.`
      : 'A trava voltou: nenhuma divergência em aberto.'
    anotarNaCentral(t, { orgId, origem: 'sistema' }, { acao: 'conferir-trava', resumo })
  })
