/*
 * Puts another person in the place of a signer who has not answered yet. The new contacts are
 * normalised and checked first; then, inside `naMesa`, `noLugarDe` builds the replacement, the old
 * proofs and links go, and a new link is made. Only after that are the discarded files erased and
 * the link delivered, if it is this person's turn. The id stays the same throughout, so whatever
 * points to the signer keeps pointing to the place.
 */
import { recusa } from '@nuvem/comum/erros'
import { z } from 'zod'
import { soDigitos } from '@/data/texto/basico'
import { cpfValido } from '@/data/texto/documento'
import { emailValido } from '@/data/texto/email'
import { MAXIMO_DO_NOME } from '../../envelope/constantes'
import { celularNormalizado, contatosRepetidos, emailNormalizado } from '../../envelope/contatos'
import {
  contaComoSignatario,
  entregaOSistema,
  jaRespondeu,
  quemEstaNaVez,
  situacaoAtual,
} from '../../envelope/situacao'
import { canaisPadraoDaPessoa, oferece } from '../../enviar/pessoaDoEnvio'
import type { CapacidadesDeEnvio, Signatario } from '../../tipos'
import { acaoDaAssinatura } from '../acao'
import { caminhoDasProvas } from '../caminhos'
import { capacidadesDoAmbiente } from '../capacidades'
import { entregar } from '../entregarLinks'
import { criarLink, revogarLinks } from '../links'
import { porLinkNoQueEspera } from '../mensagensComLink'
import { naMesa } from '../naMesa'
import { umIdLocal } from '../pedido'
import type { ProvasDoSignatario } from '../provas'
import { estaGuardado } from './guardas'

const contato = z.string().trim().max(200).nullable()

/** Quem entra no lugar de outro: o que se pedia dele continua, e os canais são os que os contatos novos permitem. */
function noLugarDe(
  antes: Signatario,
  novo: Pick<Signatario, 'nome' | 'email' | 'celular' | 'cpf'>,
  capacidades: CapacidadesDeEnvio,
): Signatario {
  const possiveis = canaisPadraoDaPessoa({ email: novo.email ?? '', celular: novo.celular ?? '' }, capacidades)
  // Channels the new contacts cannot serve drop out. If none is left, the defaults in `possiveis`
  // are used below.
  const canais = antes.canais.filter(canal => possiveis.canais.includes(canal))
  const { id, papel, ordem, fatores, rubricarTodas, anexoPedido, metodos, canalDoLink } = antes
  // A link that the system does not deliver can stay as it was. Otherwise the matching contact
  // must exist and the channel be on offer: 'email' for someone with only a phone fails, and the
  // default channel takes over.
  const linkServe =
    !entregaOSistema(canalDoLink) ||
    (!!(canalDoLink === 'email' ? novo.email : novo.celular) && oferece(capacidades.links, canalDoLink))
  // Built field by field and not spread from `antes`, so send dates, errors and answers of the
  // previous person do not pass to the new one.
  return {
    id,
    papel,
    ordem,
    fatores,
    rubricarTodas,
    funcionarioId: null,
    ...(anexoPedido && { anexoPedido }),
    ...(metodos && { metodos }),
    ...novo,
    canais: canais.length ? canais : possiveis.canais,
    canalDoLink: linkServe ? canalDoLink : possiveis.canalDoLink,
  }
}

export default acaoDaAssinatura({
  entrada: z.object({
    signatarioId: umIdLocal,
    pessoa: z.object({
      nome: z.string().trim().min(3).max(MAXIMO_DO_NOME),
      email: contato,
      celular: contato,
      cpf: contato,
    }),
  }),
  async executar({ signatarioId, pessoa }, { contexto, ambiente, envelope, autor }) {
    const { banco, arquivos } = contexto
    // Normalised before the checks, so what is checked is what will be stored. A CPF without
    // digits becomes null.
    const novo = {
      nome: pessoa.nome,
      email: emailNormalizado(pessoa.email),
      celular: celularNormalizado(pessoa.celular),
      cpf: soDigitos(pessoa.cpf) || null,
    }
    if (novo.email && !emailValido(novo.email)) throw recusa('E-mail inválido.')
    // Something was typed but nothing usable came out of it; a blank phone passes here and is left
    // to the check on having at least one contact.
    if (pessoa.celular && !novo.celular) throw recusa('Celular inválido.')
    if (novo.cpf && !cpfValido(novo.cpf)) throw recusa('CPF inválido.')
    if (!novo.email && !novo.celular) throw recusa('Informe o e-mail ou o celular de quem entra.')

    const capacidades = await capacidadesDoAmbiente(contexto, ambiente)
    const caminho = caminhoDasProvas(ambiente, envelope.id, signatarioId)
    const { descartadas, saindo, link } = await naMesa(banco, ambiente, envelope.id, async mesa => {
      const antes = mesa.signatario(signatarioId)
      if (situacaoAtual(mesa.envelope, mesa.agora) !== 'em_curso' || !contaComoSignatario(antes) || jaRespondeu(antes))
        throw recusa('Só se troca quem ainda não respondeu, num documento em curso.')
      if (antes.funcionarioId || antes.usuarioId)
        throw recusa(`${antes.nome} vem do cadastro: corrija o contato lá e envie outro documento.`)
      if (antes.digital) throw recusa(`A assinatura digital de ${antes.nome} já está no documento.`)
      const depois = noLugarDe(antes, novo, capacidades)
      // Empty only when the defaults gave no channel either.
      if (!depois.canais.length)
        throw recusa(
          `O código não tem como chegar a ${novo.nome} por estes contatos neste ambiente: informe ${novo.email ? 'o celular' : 'o e-mail'}.`,
        )
      // Any method other than 'codigo' needs the CPF: ['codigo'] alone does not, unless 'cpf' is
      // among the factors.
      const pedeCpf = depois.fatores.includes('cpf') || depois.metodos?.some(metodo => metodo !== 'codigo')
      if (pedeCpf && !novo.cpf) throw recusa('Este documento confere o CPF: informe o de quem entra.')
      // Repeats are looked for in the list with the swap already made, so the contacts of whoever
      // leaves do not count.
      const pessoas = mesa.envelope.signatarios!.map(quem => (quem.id === signatarioId ? depois : quem))
      const [repetido] = contatosRepetidos(pessoas)
      if (repetido) throw recusa(repetido)
      // Read before the deletion below, because the hashes go into the history and the paths are
      // needed to erase the files.
      const { evidencias = [] } = (await mesa.t.ler<ProvasDoSignatario>(caminho)) ?? {}
      // Trocar apaga o que a pessoa já enviou, e o documento deixaria de ser dela.
      if (evidencias.length && (await estaGuardado(mesa.t, ambiente, mesa.envelope)))
        throw recusa(
          `Este documento está guardado por processo judicial, e trocar ${antes.nome} apagaria o que já enviou: envie outro documento.`,
        )
      mesa.envelope.signatarios = pessoas
      // `quemEstaNaVez` looks at the envelope, so the new list must already be in it.
      const naVez = quemEstaNaVez(mesa.envelope).some(({ id }) => id === signatarioId)
      const saindo = naVez && entregaOSistema(depois.canalDoLink)
      // `depois` is the same object that sits in the list, so the mark reaches the envelope.
      if (saindo) depois.saindoEm = mesa.agora
      mesa.t.apagar(caminho)
      // The old links go first, so that the new one is not caught with them.
      await revogarLinks(contexto, mesa.t, ambiente, envelope.id, signatarioId)
      const link = await criarLink(contexto, ambiente, envelope, signatarioId, mesa.t)
      // Corrigido só o nome, a mensagem que já esperava ainda vai ao mesmo celular.
      await porLinkNoQueEspera(contexto, ambiente, mesa, depois, link)
      const contatos = ({ nome, email, celular }: typeof novo) => ({ nome, email, celular })
      mesa.anotar({
        tipo: 'signatario_trocado',
        signatarioId,
        autor,
        dados: {
          antes: contatos(antes),
          depois: contatos(novo),
          evidenciasDescartadas: evidencias.map(({ hash }) => hash),
        },
      })
      return { descartadas: evidencias, saindo, link }
    })
    // The files wait until `naMesa` has finished: a refusal inside it throws before this line, and
    // they are still there.
    for (const evidencia of descartadas) await arquivos.apagar(evidencia.caminho)
    // When it is not this person's turn, nothing is sent and `entrega` stays undefined.
    const [entrega] = saindo ? await entregar(contexto, ambiente, envelope.id, [signatarioId]) : []
    // The link that was delivered takes precedence over the one made above. A failed delivery is
    // returned as `erroNoEnvio`, and the swap stands.
    return {
      link: entrega?.link ?? link,
      ...(entrega?.erro && { erroNoEnvio: entrega.erro }),
    }
  },
})
