/*
 * Issues a new authenticator secret for an accountant without confirmed two factors, keeping the
 * secret in the vault and an unconfirmed mark in the record within one transaction.
 */
import { recusa } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { ehContador } from '../../direitos'
import { novoSegredo, segredoNoCofre } from './autenticador'
import { caminhoDoContador, type RegistroDoContador } from './contadores'

export default funcao({
  entrada: z.object({}),
  quem: ator => ehContador(ator) && ator.email !== null,
  executar: (_, { ator, banco, cofre }) =>
    banco.transacao(async t => {
      const caminho = caminhoDoContador(ator.uid)
      const registro = await t.ler<RegistroDoContador>(caminho)
      // Senão a senha sozinha bastaria para trocar o segundo fator.
      if (registro?.autenticador?.confirmado)
        throw recusa('Os dois fatores já estão ligados. Se perdeu o celular, fale com o administrador do cliente.')
      const novo = novoSegredo(ator.email!)
      await cofre.guardar('', segredoNoCofre(ator.uid), novo.segredo, t)
      // Stays false until conferirCodigo accepts a first code; until then another call replaces
      // the secret, and codes from the earlier one no longer match.
      t.mesclar(caminho, { autenticador: { confirmado: false } })
      return novo
    }),
})
