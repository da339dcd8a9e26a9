/*
 * Answers a door tablet with the supplier credentials in force at its place, each joined to the
 * person's face descriptor and, when the CPF matches, to a provider record. Credentials come first
 * and decide which people and faces are fetched; the people's CPFs then decide which providers are
 * fetched. Those joins happen on the server, and the tablet receives only their result.
 */
import { CAMPO_ID } from '@nuvem/comum/consulta'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import type { Prestador } from '@/cadastro/prestador'
import { somarDias } from '@/data/calendario/dias'
import { agoraEmMs, hoje } from '@/data/calendario/fuso'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { soDigitos } from '@/data/texto/basico'
import { formatarCpf } from '@/data/texto/documento'
import { casaDoTablet } from '../../tabletDaPorta'
import type { CredencialDeTerceiro, Evento, PessoaDeTerceiro } from '../../tipos'
import type { CredencialDoTotem } from '../fornecedoresNaPorta'
import { noitesDaPorta } from '../noitesDaPorta'

/** As credenciais que valem na casa deste tablet, com os rostos. O segredo do código não sai do servidor. */
export default funcao({
  entrada: z.object({}),
  quem: ator => casaDoTablet(ator) !== null,
  async executar(_, { banco, ator }) {
    const raiz = `orgs/${ator.orgId}`
    const dia = hoje()
    // The assertion holds because quem has already turned away an actor with no place.
    const casa = casaDoTablet(ator)!
    const amanha = somarDias(dia, 1)
    const deAmanha = await banco.buscar<Evento>(`${raiz}/eventos`, {
      filtros: [
        ['localId', '==', casa],
        ['data', '==', amanha],
      ],
    })
    // A equipe de uma noite que começa de madrugada chega na véspera.
    const jaRecebidas = new Set(noitesDaPorta(deAmanha, agoraEmMs()).map(({ id }) => id))
    // Yesterday is included because a night can run past midnight: on the 10th this fetches the
    // 9th, 10th and 11th. Those of the 11th are then kept only if the door already receives that
    // event.
    const credenciais = await banco.buscar<CredencialDeTerceiro>(`${raiz}/terceiros_credenciais`, {
      filtros: [
        ['localId', '==', casa],
        ['eventoData', 'in', [somarDias(dia, -1), dia, amanha]],
      ],
    })
    const valem = credenciais.filter(
      ({ status, eventoData, eventoId }) =>
        status === 'autorizada' && (eventoData !== amanha || jaRecebidas.has(eventoId)),
    )
    // Repeated ids are removed before the query, and with no valid credential the query is skipped
    // and the map is empty.
    const porId = async <R extends { id: string }>(colecao: string) =>
      mapaPorId(
        valem.length
          ? await banco.buscar<R>(`${raiz}/${colecao}`, {
              filtros: [[CAMPO_ID, 'in', [...new Set(valem.map(({ pessoaId }) => pessoaId))]]],
            })
          : [],
      )
    const pessoas = await porId<PessoaDeTerceiro>('terceiros_pessoas')
    const rostos = await porId<{ id: string; descriptor?: number[] }>('terceiros_rostos')
    // A stored CPF may be plain digits or formatted, so both forms are searched; the map below
    // uses digits alone as its key.
    const cpfs = [...pessoas.values()].flatMap(({ cpf }) => (cpf ? [soDigitos(cpf), formatarCpf(cpf)] : []))
    const prestadores = cpfs.length
      ? await banco.buscar<Prestador>(`${raiz}/prestadores`, { filtros: [['cpf', 'in', [...new Set(cpfs)]]] })
      : []
    // Records merged into another are left out, so a CPF leads to the surviving one.
    const prestadorDoCpf = new Map(
      prestadores.filter(({ juntadaEm }) => !juntadaEm).map(({ id, cpf }) => [soDigitos(cpf), id]),
    )
    return {
      localId: casa,
      dispositivoId: ator.perfil?.dispositivoId ?? ator.uid,
      totemNome: ator.perfil?.nome ?? '',
      credenciais: valem.map((credencial): CredencialDoTotem => {
        const { pessoaId, pessoaNome, funcao: oQueFaz, empresaNome, zonas, placa } = credencial
        const { eventoId, eventoData, localId } = credencial
        // An empty CPF matches nobody, and grupo falls back to the person's own id. When
        // credentials for p1 and p2 share a CPF, both get p1, the first in the list.
        const cpf = soDigitos(pessoas.get(pessoaId)?.cpf)
        const descriptor = rostos.get(pessoaId)?.descriptor
        const prestadorIdMesmaPessoa = cpf && prestadorDoCpf.get(cpf)
        return {
          credencialId: credencial.id,
          eventoId,
          eventoData,
          localId,
          pessoaId,
          pessoaNome,
          funcao: oQueFaz,
          empresaNome,
          zonas,
          placa,
          // O CPF não vai para o tablet: basta saber quais credenciais são da mesma pessoa.
          grupo: valem.find(outra => cpf && soDigitos(pessoas.get(outra.pessoaId)?.cpf) === cpf)?.pessoaId ?? pessoaId,
          ...(descriptor && { descriptor }),
          ...(prestadorIdMesmaPessoa && { prestadorIdMesmaPessoa }),
        }
      }),
    }
  },
})
