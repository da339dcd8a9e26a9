/*
 * Adds someone with the role 'observador' to a document still in progress, to be reached by
 * e-mail. The address is normalised first; the checks and the insertion then run on the copy held
 * by `naMesa`. No message is sent from here.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { recusa } from '@nuvem/comum/erros'
import { z } from 'zod'
import { emailValido } from '@/data/texto/email'
import { MAXIMO_DO_NOME, maximoDeSignatarios } from '../../envelope/constantes'
import { emailNormalizado } from '../../envelope/contatos'
import { EM_ANDAMENTO, situacaoAtual } from '../../envelope/situacao'
import { acaoDaAssinatura } from '../acao'
import { naMesa } from '../naMesa'

export default acaoDaAssinatura({
  entrada: z.object({
    nome: z.string().trim().min(3).max(MAXIMO_DO_NOME),
    email: z.string().trim().refine(emailValido),
  }),
  async executar({ nome, email: digitado }, { contexto, ambiente, envelope, autor }) {
    const id = `p${novoId(12)}`
    const email = emailNormalizado(digitado)
    await naMesa(contexto.banco, ambiente, envelope.id, mesa => {
      const pessoas = mesa.envelope.signatarios ?? []
      if (!EM_ANDAMENTO.has(situacaoAtual(mesa.envelope, mesa.agora)))
        throw recusa('Este documento já acabou: não há mais cópia para mandar.')
      // The limit counts everybody on the list, observers included. Were it 10, nine people would
      // leave room for one more and ten would refuse.
      if (pessoas.length >= maximoDeSignatarios) throw recusa(`No máximo ${maximoDeSignatarios} pessoas por documento.`)
      // Only other observers are compared, so a signer with the same address can still be added as
      // an observer. The match is exact, hence the normalising above.
      if (pessoas.some(pessoa => pessoa.papel === 'observador' && pessoa.email === email))
        throw recusa('Este e-mail já recebe a cópia deste documento.')
      // Goes to the end of the order: with three people, the new one gets 4.
      mesa.envelope.signatarios = [
        ...pessoas,
        {
          id,
          nome,
          email,
          cpf: null,
          celular: null,
          papel: 'observador',
          ordem: pessoas.length + 1,
          canais: [],
          fatores: [],
          canalDoLink: 'email',
          funcionarioId: null,
          rubricarTodas: false,
        },
      ]
      mesa.anotar({ tipo: 'observador_adicionado', signatarioId: id, autor, dados: { nome, destino: email } })
    })
    return { ok: true }
  },
})
