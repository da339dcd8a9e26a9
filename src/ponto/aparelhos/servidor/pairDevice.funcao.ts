/*
 * Pairs an anonymous tablet account with a registered clock, given the device ID and code typed on
 * it. Attempts are counted first; then one transaction checks the credentials, retires the clock's
 * earlier tablets and writes the new profile. Work that must wait for a committed pairing, such as
 * settling the counters and deleting old accounts, comes after the transaction.
 */
import { createHash, timingSafeEqual } from 'node:crypto'
import type { Filtro } from '@nuvem/comum/consulta'
import { ErroDaNuvem, recusa } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { redeDe, Tentativas } from '@nuvem/servidor/tentativas'
import { z } from 'zod'
import { horaDoInstante } from '@/data/calendario/fuso'
import { diaEMes } from '@/data/calendario/textos'
import type { Aparelho } from '@/shell/aparelho/aparelho'
import type { DispositivoPareado } from '../../tipos'
import { comoSePareia, ehDeviceId, estaAtivo } from '../dispositivo'
import { caminhoDoDispositivo, caminhoDoId, type DonoDoId, type PerfilDoTablet, perfisDoRelogio } from './pareamentos'
import { ultimoSinalDosTablets } from './relogioQueParou'

const JANELA_MS = 10 * 60_000
const SEM_SINAL_MS = 60 * 60_000
/**
 * One limit covers a whole network, the other an ID tried from one network, so attempts elsewhere
 * do not use up the second.
 */
const porOrigem = new Tentativas(30, JANELA_MS, 'resource-exhausted')
const porId = new Tentativas(10, JANELA_MS, 'resource-exhausted')

/**
 * `timingSafeEqual` throws on inputs of different lengths; SHA-256 digests are always 32 bytes.
 */
const resumo = (texto: string) => createHash('sha256').update(texto).digest()
const digitado = z.string().max(64).transform(comoSePareia)

/** A mesma recusa para o ID que não existe, o código errado e o relógio desativado. */
async function relogioDoCodigo(t: Transacao, deviceId: string, codigo: string) {
  const dono = ehDeviceId(deviceId) ? await t.ler<DonoDoId>(caminhoDoId(deviceId)) : null
  const relogio = dono && (await t.ler<DispositivoPareado>(caminhoDoDispositivo(dono)))
  // The comparison runs even when no clock was found, against an empty text. The next check
  // demands a stored code, so an empty one typed in cannot match.
  const confere = timingSafeEqual(resumo(codigo), resumo(String(relogio?.codigo ?? '')))
  if (!dono || !relogio?.codigo || !confere || relogio.deviceId !== deviceId || !estaAtivo(relogio))
    throw new ErroDaNuvem('not-found', 'O ID ou o código não confere, ou o relógio está desativado.')
  return { dono, relogio }
}

/** Desligado há horas, o tablet que sai pode guardar batidas que só ele tem. */
async function ultimoSinal(t: Transacao, orgId: string, uids: readonly string[]): Promise<number> {
  // With no tablets in use the search is skipped, so `in` never gets an empty list.
  const filtros = [['usuarioUid', 'in', uids]] satisfies Filtro[]
  const tablets = uids.length ? await t.buscar<Aparelho>(`orgs/${orgId}/aparelhos`, { filtros }) : []
  return ultimoSinalDosTablets(tablets)
}

export default funcao({
  entrada: z.object({ deviceId: digitado, codigo: digitado, substituir: z.boolean().optional() }),
  // Only an anonymous account not yet tied to an organisation may call this.
  quem: ({ tipo, orgId }) => tipo === 'anonima' && orgId === '',
  async executar({ deviceId, codigo, substituir }, { ator: { uid }, origem, banco, contas }) {
    const rede = redeDe(origem)
    // Quem só sabe o ID, que está à vista no tablet, não impede que ele se pareie a partir de outro lugar.
    const relogioNaRede = `${deviceId} ${rede}`
    porOrigem.contar(rede)
    porId.contar(relogioNaRede)
    const { apagadas, ...pareamento } = await banco.transacao(async t => {
      const { dono, relogio } = await relogioDoCodigo(t, deviceId, codigo)
      const { orgId, dispositivoId } = dono
      const { nome = '', clienteId = null, tipo = 'ponto', eventoLocalId, eventoLocalNome = null } = relogio
      // The caller's own profile is left out, so pairing the same tablet again does not replace
      // itself.
      const nomeDe = async (caminho: string) => (await t.ler<{ nome?: string }>(caminho))?.nome ?? null
      // Um relógio, um tablet: dois numerariam as batidas na mesma série.
      const anteriores = (await perfisDoRelogio(t, dono)).filter(({ id }) => id !== uid)
      const emUso = anteriores.filter(perfil => perfil.dispositivoId && !perfil.substituidoEmMs)
      const uidsEmUso = emUso.map(({ id }) => id)
      // Zero skips the refusal below: the caller insisted, or the clock is not of type `ponto`.
      const sinal = substituir || tipo !== 'ponto' ? 0 : await ultimoSinal(t, orgId, uidsEmUso)
      // Only a long silence blocks the exchange: a last signal 61 minutes ago is refused, one 59
      // minutes ago goes through. `podeSubstituir` tells the caller that it may repeat the request
      // with `substituir`.
      if (sinal && sinal < Date.now() - SEM_SINAL_MS)
        throw recusa(
          `O tablet anterior não dá sinal desde ${diaEMes(sinal)} às ${horaDoInstante(sinal)} e pode ter batidas por enviar. Ligue-o à rede antes de o substituir.`,
          { podeSubstituir: true },
        )
      // Replaced tablets keep their profile, inactive and stamped.
      for (const id of uidsEmUso)
        t.atualizar(`orgs/${orgId}/usuarios/${id}`, { ativo: false, substituidoEmMs: Date.now() })
      // Profiles neither in use nor already replaced are deleted; those replaced earlier stay.
      const apagadas = anteriores.filter(({ id, substituidoEmMs }) => !substituidoEmMs && !uidsEmUso.includes(id))
      for (const { id } of apagadas) t.apagar(`orgs/${orgId}/usuarios/${id}`)
      // Done within the transaction, so the account's organisation mark and its profile change
      // together.
      await contas.mudarEm(t, uid, { marcas: { orgId } })
      t.gravar(`orgs/${orgId}/usuarios/${uid}`, {
        uid,
        nome,
        role: 'Dispositivo',
        dispositivoTipo: tipo,
        dispositivoId,
        ...(eventoLocalId && { eventoLocalId }),
        ativo: true,
        pareadoEmMs: Date.now(),
      } satisfies PerfilDoTablet)
      const clienteNome = clienteId && (await nomeDe(`orgs/${orgId}/clientes/${clienteId}`))
      const orgNome = await nomeDe(`orgs/${orgId}`)
      return { apagadas, orgId, dispositivoId, nome, clienteId, clienteNome, tipo, eventoLocalNome, orgNome }
    })
    // A refusal throws before this point, so failed attempts stay counted.
    porOrigem.devolver(rede)
    porId.perdoar(relogioNaRede)
    // Accounts go only once their profiles' deletion is committed.
    for (const { id } of apagadas) await contas.apagar(id)
    return pareamento
  },
})
