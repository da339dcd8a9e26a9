/*
 * Sends the client a letter when an event gains a new venue signature. It compares the signing
 * instant before and after the change, looks up the client's email and fills in the
 * `termoAssinado` template.
 */
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { ClienteDeEvento } from '@/cadastro/clienteDeEvento'
import { diaBr } from '@/data/calendario/textos'
import { mandarCartaDoModelo } from '../../ajustes/servidor/mandarCartaDoModelo'
import type { Evento } from '../../tipos'

/** A casa recebe a confirmação do que assinou, assine no celular dela ou no nosso. */
export default gatilho<Evento>({
  colecao: 'eventos',
  // Creating an event doesn't fire it, as there is no `antes`, and neither does annulling, which
  // leaves the signature null. Signing again brings another `em` and fires once more.
  quando: ({ antes, depois }) =>
    !!antes && !!depois?.assinaturaLocal && depois.assinaturaLocal.em !== antes.assinaturaLocal?.em,
  async executar({ ambiente, id, depois, autor }, meios) {
    const { clienteId, nome, localNome, data, assinaturaLocal } = depois!
    const cliente = clienteId
      ? await meios.banco.ler<ClienteDeEvento>(`orgs/${ambiente}/eventos_clientes/${clienteId}`)
      : null
    // Without a client or an email there is nobody to write to, and the trigger ends without an
    // error.
    if (!cliente?.email?.trim()) return
    const { nome: assinante, totalConferido, em } = assinaturaLocal!
    // `em` is part of `chave`, so a second signature after an annulment has its own key, while a
    // repeated run for the same signature repeats it.
    await mandarCartaDoModelo(
      meios,
      'termoAssinado',
      { casa: localNome, evento: nome?.trim() || localNome, data: diaBr(data), assinante, pessoas: totalConferido },
      {
        ambiente,
        aviso: 'eventos.termo',
        chave: `termoAssinado:${id}:${em}`,
        motivo: `termoAssinado:${id}`,
        causadaPor: autor?.uid,
        origem: { colecao: 'eventos', id },
        para: cliente.email,
      },
    )
  },
})
