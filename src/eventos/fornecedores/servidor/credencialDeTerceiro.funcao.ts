/*
 * Serves the credential page on the phone of the person who will enter, and lets them store or
 * delete their face. Each request goes through `abrir`, which matches the link's token against the
 * secret's document before anything else is read or changed. The status shown is then worked out
 * from the credential and its event, the face action runs, and the answer is put together from
 * what is stored after it. The secret that makes the codes goes along only while the status is
 * 'autorizada'.
 */
import { recusarSe } from '@nuvem/comum/erros'
import type { Banco } from '@nuvem/servidor/banco'
import { funcaoPublica } from '@nuvem/servidor/funcoes/funcao'
import { linkInvalido } from '@nuvem/servidor/links'
import { redeDe, Tentativas } from '@nuvem/servidor/tentativas'
import { z } from 'zod'
import { agoraEmISO } from '@/data/calendario/fuso'
import { marcaDoAmbiente } from '../../convite/servidor/marcaDoAmbiente'
import { CORPO_COM_ROSTO, rostoDoPedido, rostoParaGravar } from '../../convite/servidor/rostoDoPedido'
import { mesmoTexto } from '../../termo/servidor/termoNaMesa'
import { apagarRostoDe, caminhoDoRosto } from './apagarRostoDe'

const errosPorOrigem = new Tentativas(120, 10 * 60_000, 'resource-exhausted')

/** A credencial errada e o token errado ouvem a mesma coisa. */
async function abrir(banco: Banco, orgId: string, credencialId: string, token: string) {
  // The ids become part of a document path, so a slash or a dot is refused before any reading. A
  // refused id ends in the same `linkInvalido` as an unknown one.
  const legivel = [orgId, credencialId].every(parte => /^[\w-]+$/.test(parte))
  const raiz = `orgs/${orgId}`
  const secreto = legivel ? await banco.ler(`${raiz}/terceiros_segredos/${credencialId}`) : null
  const credencial = secreto && (await banco.ler(`${raiz}/terceiros_credenciais/${credencialId}`))
  if (!credencial || !mesmoTexto(token, secreto.token)) throw linkInvalido()
  return { secreto, credencial }
}

/** A credencial no celular de quem entra: o código sai daqui com o segredo, e muda sozinho mesmo sem sinal. */
export default funcaoPublica({
  entrada: z.object({
    orgId: z.string().max(128),
    credencialId: z.string().max(128),
    token: z.string().max(64),
    acao: z.enum(['abrir', 'cadastrarRosto', 'apagarRosto']),
    rosto: rostoDoPedido.optional(),
  }),
  corpoMaximo: CORPO_COM_ROSTO,
  quemManda(passe, { banco }) {
    // `passe` comes as org, credential and token joined by slashes; an id that is missing turns
    // blank and fails the pattern in `abrir`.
    const [orgId = '', credencialId = '', token = ''] = passe.split('/')
    return abrir(banco, orgId, credencialId, token)
  },
  async executar({ orgId, credencialId, token, acao, rosto }, { origem, ...meios }) {
    // Pode ter sido cancelada entre uma tentativa e outra: o código já não se mostra.
    const banco = meios.banco.repetivel()
    const { secreto, credencial } = await errosPorOrigem.seErrar(redeDe(origem), () =>
      abrir(banco, orgId, credencialId, token),
    )
    const raiz = `orgs/${orgId}`

    const { pessoaId, pessoaNome } = credencial
    const evento = await banco.ler(`${raiz}/eventos/${credencial.eventoId}`)
    // An event that was deleted or cancelled makes the credential read as cancelled without
    // writing to it, so a cancelled event that is resumed brings it back.
    const semNoite = !evento || evento.status === 'Cancelado'
    const status = semNoite ? 'cancelada' : credencial.status
    let apagadoEm: string | null = null
    // Runs before the status is checked: whoever had the credential cancelled can still delete
    // their face.
    if (acao === 'apagarRosto') apagadoEm = await banco.transacao(t => apagarRostoDe(t, orgId, pessoaId))
    recusarSe(
      acao === 'cadastrarRosto' &&
        status !== 'autorizada' &&
        'Esta credencial foi cancelada, e o rosto não se guardou.',
    )
    if (acao === 'cadastrarRosto' && rosto)
      await banco.transacao(async t => {
        const pessoa = `${raiz}/terceiros_pessoas/${pessoaId}` as const
        // Without the person's document there is nobody to own the face, so nothing is written.
        if (!(await t.ler(pessoa))) throw linkInvalido()
        t.gravar(caminhoDoRosto(orgId, pessoaId), { nome: pessoaNome, ...rostoParaGravar(rosto, agoraEmISO()) })
        t.atualizar(pessoa, { temRosto: true })
      })
    // Read after the transactions, so `temRosto` already reflects a face stored or deleted in this
    // same request.
    const pessoa = await banco.ler(`${raiz}/terceiros_pessoas/${pessoaId}`)
    const { empresaNome, funcao, zonas, placa, eventoNome, localNome, eventoData } = credencial
    return {
      pessoaNome,
      empresaNome,
      funcao,
      zonas,
      placa,
      eventoNome,
      localNome,
      eventoData,
      status,
      motivoCancelamento: credencial.motivoCancelamento ?? (semNoite ? 'o evento foi cancelado' : undefined),
      marca: await marcaDoAmbiente(banco, orgId),
      temRosto: !!pessoa?.temRosto,
      // Cancelada, a página já não tem de que fazer um código.
      segredo: status === 'autorizada' ? secreto.segredo : null,
      apagadoEm,
    }
  },
})
