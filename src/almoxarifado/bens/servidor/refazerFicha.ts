/*
 * Rebuilds the stored record of one asset inside a transaction, from its events and attachments,
 * and then brings its repair orders into line with the same history. The triggers and the routine
 * for assets without a record all end up here.
 */
import type { Banco, Transacao } from '@nuvem/servidor/banco'
import type { EventoDoAtivo } from '../../tipos'
import { resumoDosAnexos } from '../anexosDoBem'
import { fichaDerivada, semOLugarDeAntes } from '../fichaDerivada'
import { ordemPelaHistoria } from '../ordemPelaHistoria'

async function acertarOrdens(
  t: Transacao,
  raiz: string,
  ativoId: string,
  eventos: readonly EventoDoAtivo[],
  baixado: boolean,
) {
  // Orders are only queried when the asset is written off or some event is a reversal; other
  // histories skip the read.
  if (!baixado && !eventos.some(({ tipo }) => tipo === 'estorno')) return
  const ordens = await t.buscar(`${raiz}/patrimonio_os`, { filtros: [['ativoId', '==', ativoId]] })
  for (const ordem of ordens) {
    const mudanca = ordemPelaHistoria(ordem, eventos, baixado)
    if (mudanca) t.atualizar(`${raiz}/patrimonio_os/${ordem.id}`, mudanca)
  }
}

/** Monta de novo a ficha do bem, dos eventos e dos anexos dele. Repetida, chega ao mesmo. */
export const refazerFicha = (banco: Banco, ambiente: string, ativoId: string): Promise<void> =>
  banco.transacao(async t => {
    const raiz = `orgs/${ambiente}`
    const caminho = `${raiz}/ativos/${ativoId}` as const
    const doBem = { filtros: [['ativoId', '==', ativoId] as ['ativoId', '==', string]] }
    const [ativo, eventos, anexos] = await Promise.all([
      t.ler(caminho),
      t.buscar(`${raiz}/ativos_eventos`, doBem),
      t.buscar(`${raiz}/patrimonio_anexos`, doBem),
    ])
    // An asset that doesn't exist is left alone, so a late event or attachment can't bring it
    // back.
    if (!ativo) return
    // Um bem de antes dos eventos fica como foi gravado, até o primeiro deles.
    const ficha = eventos.length ? fichaDerivada(eventos) : null
    const posto = ficha?.postoBaseId ? await t.ler(`${raiz}/postos/${ficha.postoBaseId}`) : null
    // The spread order matters: semOLugarDeAntes overrides the derived fields, and the client
    // always comes from the base post, or is null without one. With no events, only the attachment
    // summary and derivadoEm are written.
    t.atualizar(caminho, {
      ...(ficha && { ...ficha, ...semOLugarDeAntes(ativo, ficha), clienteId: posto?.clienteId || null }),
      ...resumoDosAnexos(ativo, anexos),
      derivadoEm: new Date().toISOString(),
    })
    await acertarOrdens(t, raiz, ativoId, eventos, ficha?.estado === 'baixado')
  })
