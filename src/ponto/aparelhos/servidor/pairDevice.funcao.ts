import { createHash, timingSafeEqual } from 'node:crypto'
import { ErroDaNuvem } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { Tentativas } from '@nuvem/servidor/tentativas'
import { z } from 'zod'
import type { DispositivoPareado } from '../../tipos'
import { comoSePareia, ehDeviceId, estaAtivo } from '../dispositivo'
import { caminhoDoDispositivo, caminhoDoId, type DonoDoId, type PerfilDoTablet, perfisDoRelogio } from './pareamentos'

const JANELA_MS = 10 * 60_000
const porOrigem = new Tentativas(30, JANELA_MS, 'resource-exhausted')
const porId = new Tentativas(10, JANELA_MS, 'resource-exhausted')

const resumo = (texto: string) => createHash('sha256').update(texto).digest()
const digitado = z.string().max(64).transform(comoSePareia)

/** A mesma recusa para o ID que não existe, o código errado e o relógio desativado. */
async function relogioDoCodigo(t: Transacao, deviceId: string, codigo: string) {
  const dono = ehDeviceId(deviceId) ? await t.ler<DonoDoId>(caminhoDoId(deviceId)) : null
  const relogio = dono && (await t.ler<DispositivoPareado>(caminhoDoDispositivo(dono)))
  const confere = timingSafeEqual(resumo(codigo), resumo(String(relogio?.codigo ?? '')))
  if (!dono || !relogio?.codigo || !confere || relogio.deviceId !== deviceId || !estaAtivo(relogio))
    throw new ErroDaNuvem('not-found', 'O ID ou o código não confere, ou o relógio está desativado.')
  return { dono, relogio }
}

export default funcao({
  entrada: z.object({ deviceId: digitado, codigo: digitado }),
  quem: ({ tipo, orgId }) => tipo === 'anonima' && orgId === '',
  async executar({ deviceId, codigo }, { ator: { uid }, origem, banco, contas }) {
    porOrigem.contar(origem)
    porId.contar(deviceId)
    const { anteriores, ...pareamento } = await banco.transacao(async t => {
      const { dono, relogio } = await relogioDoCodigo(t, deviceId, codigo)
      const { orgId, dispositivoId } = dono
      const { nome = '', clienteId = null, tipo = 'ponto', eventoLocalId, eventoLocalNome = null } = relogio
      const nomeDe = async (caminho: string) => (await t.ler<{ nome?: string }>(caminho))?.nome ?? null
      // Um relógio, um tablet: dois numerariam as batidas na mesma série.
      const anteriores = (await perfisDoRelogio(t, dono)).map(({ id }) => id).filter(id => id !== uid)
      for (const anterior of anteriores) t.apagar(`orgs/${orgId}/usuarios/${anterior}`)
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
      return { anteriores, orgId, dispositivoId, nome, clienteId, clienteNome, tipo, eventoLocalNome, orgNome }
    })
    porOrigem.devolver(origem)
    porId.perdoar(deviceId)
    for (const anterior of anteriores) await contas.apagar(anterior)
    return pareamento
  },
})
