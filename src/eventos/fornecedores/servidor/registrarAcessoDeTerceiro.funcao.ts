/*
 * Registers a supplier's person going in or out at the door and returns the passage. The
 * credential comes from a QR, whose code is checked against the stored secret, or from an id with
 * a written reason. A transaction then reads the event, the credential and its earlier passages,
 * and the last of these decides whether the new one makes sense. A repeated reading gets the
 * earlier passage back, and anything else that passes the checks creates a new one.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { recusa, recusarSe } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { agoraEmISO, horaDoInstante } from '@/data/calendario/fuso'
import { umId } from '@/data/servidor/umId'
import { primeiroNome } from '@/data/texto/basico'
import { type Ator, temPapel } from '@/sessao/permissoes/ator'
import { OPERACAO } from '@/sessao/permissoes/conjuntos'
import { lerNoiteDaPessoa } from '../../noite/servidor/noiteNaMesa'
import { casaDoTablet } from '../../tabletDaPorta'
import type { AcessoDeTerceiro, CredencialDeTerceiro } from '../../tipos'
import { nomeDoTotem, novoAcesso } from '../acessos'
import { codigoVale, lerQrDaCredencial } from '../codigoDaCredencial'
import type { SegredoDaCredencial } from './terceirosCredenciar.funcao'

const NAO_VALE = 'A credencial não vale mais — chame o coordenador.'
/** O mesmo QR lido duas vezes seguidas é a mesma passagem. */
const DE_NOVO_MS = 20_000

/**
 * A tablet signs with its device id, or with its user id when the profile has none; a person at
 * the desk signs with their own user id and name.
 */
const quemRegistra = (ator: Ator) =>
  casaDoTablet(ator)
    ? { dispositivoId: ator.perfil?.dispositivoId ?? ator.uid, aparelho: nomeDoTotem(ator.perfil?.nome) }
    : { dispositivoId: ator.uid, aparelho: `Portaria (${ator.nome})` }

/**
 * A entrada ou a saída de quem é de um fornecedor: com o QR da credencial, na portaria ou no tablet da porta, ou à mão,
 * com motivo, só na portaria.
 */
export default funcao({
  entrada: z.object({
    eventoId: umId,
    tipo: z.enum(['entrada', 'saida']),
    como: z.union([
      z.object({ qr: z.string().max(200) }),
      z.object({
        credencialId: umId,
        motivo: z.string().trim().min(5, 'Escreva o motivo da entrada sem QR.').max(300),
      }),
    ]),
  }),
  quem: ator => temPapel(ator, ...OPERACAO) || casaDoTablet(ator) !== null,
  async executar({ eventoId, tipo, como }, { banco, ator }): Promise<AcessoDeTerceiro> {
    const raiz = `orgs/${ator.orgId}`
    if ('motivo' in como && casaDoTablet(ator)) throw recusa('Sem o QR, quem registra é a portaria.')
    const lido = 'qr' in como ? lerQrDaCredencial(como.qr) : null
    if ('qr' in como && !lido) throw recusa('Este QR não é de uma credencial.')
    // The schema guarantees a QR or an id, and an unreadable QR has already been refused, so the
    // last fallback only satisfies the types.
    const credencialId = lido?.credencialId ?? ('credencialId' in como ? como.credencialId : '')
    if (lido) {
      const secreto = await banco.ler<SegredoDaCredencial>(`${raiz}/terceiros_segredos/${credencialId}`)
      // The code is judged by the server's clock, before the transaction, so time spent there does
      // not make it expire.
      const vale = !!secreto && (await codigoVale(secreto.segredo, lido.codigo, Date.now()))
      recusarSe(!vale && 'O código já mudou. Peça para a pessoa abrir a credencial de novo.')
    }
    return banco.transacao(async t => {
      const evento = await lerNoiteDaPessoa(t, ator, eventoId)
      const credencial = await t.ler<CredencialDeTerceiro>(`${raiz}/terceiros_credenciais/${credencialId}`)
      // Quem já estava dentro quando a cancelaram ainda sai, pela mão da portaria: senão ficaria "dentro" para sempre.
      const saiSemQr = tipo === 'saida' && !lido
      if (!credencial || (credencial.status !== 'autorizada' && !saiSemQr)) throw recusa(NAO_VALE)
      recusarSe(credencial.eventoId !== evento.id && 'Esta credencial é de outro evento.')
      // Only entries are stopped: people already inside a cancelled event still have to be able to
      // leave.
      recusarSe(tipo === 'entrada' && evento.status === 'Cancelado' && 'Este evento foi cancelado.')
      // The history is read in the same transaction that writes. Read outside it, two simultaneous
      // readings could both find nobody inside and both create an entry.
      const dela = await t.buscar<AcessoDeTerceiro>(`${raiz}/terceiros_acessos`, {
        filtros: [['credencialId', '==', credencialId]],
      })
      // Times in ISO form sort as text in order of time, so the last one is the latest passage;
      // with no passages it is undefined and the person counts as outside.
      const ultimo = dela.toSorted((a, b) => a.em.localeCompare(b.em)).at(-1)
      const agora = agoraEmISO()
      const nome = primeiroNome(credencial.pessoaNome)
      const dentro = ultimo?.tipo === 'entrada'
      // Has to come before the two refusals below, or a QR read twice would be told the person is
      // already in. After an entry at 20:00:00, a reading at 20:00:19 gets the same passage back;
      // at 20:00:20 the 20 000 ms are up and it is refused.
      if (ultimo?.tipo === tipo && Date.parse(agora) - Date.parse(ultimo.em) < DE_NOVO_MS) return ultimo
      recusarSe(tipo === 'entrada' && dentro && `${nome} já entrou às ${horaDoInstante(ultimo.em)}.`)
      recusarSe(tipo === 'saida' && !dentro && `${nome} ainda não registrou a ENTRADA.`)
      const id = novoId()
      const dados = novoAcesso(credencial, {
        credencialId,
        tipo,
        em: agora,
        ...quemRegistra(ator),
        ...('motivo' in como && { motivoManual: como.motivo }),
      })
      t.criar(`${raiz}/terceiros_acessos/${id}`, dados)
      return { id, ...dados }
    })
  },
})
