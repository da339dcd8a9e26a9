/*
 * Checks the code typed by a signed-in accountant and, when it is accepted, marks the session as
 * having passed the second factor and logs a session entry in each client that admits the
 * accountant now. The check and its writes share one transaction, whose result decides the answer
 * afterwards.
 */
import { recusa } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { nomeDoContador } from '../../convidar/vinculo'
import { ehContador } from '../../direitos'
import { conferirCodigo, segredoNoCofre } from './autenticador'
import { anotarAcesso, clientesEmVigor } from './clientes'
import { caminhoDoContador, type RegistroDoContador } from './contadores'

const RECUSAS = {
  'codigo-errado': 'O código não confere. Veja o que o aplicativo mostra agora e digite de novo.',
  'codigo-repetido': 'Este código já foi usado. Espere o aplicativo mostrar o próximo.',
  'muitos-erros': 'Foram cinco códigos errados. Espere 15 minutos para tentar de novo.',
}

export default funcao({
  entrada: z.object({ codigo: z.string().max(20) }),
  quem: ator => ehContador(ator) && ator.email !== null,
  async executar({ codigo }, { ator: { uid }, sessao, origem, banco, cofre, contas }) {
    // A recusa só sai depois do commit que conta o erro: muitos palpites de uma vez são contados um a um.
    const conferencia = await banco.transacao(async t => {
      const registro = await t.ler<RegistroDoContador>(caminhoDoContador(uid))
      const segredo = await cofre.ler('', segredoNoCofre(uid), t)
      // This throw can stay inside the transaction because there is no error count to save yet.
      if (!registro?.autenticador || !segredo) throw recusa('Ligue os dois fatores antes de digitar o código.')
      const feita = conferirCodigo(registro.autenticador, segredo, codigo, Date.now())
      // Only accepted and wrong codes carry a new autenticador; repeated ones and those sent
      // during the wait leave the record as it was.
      if ('autenticador' in feita) t.atualizar(caminhoDoContador(uid), { autenticador: feita.autenticador })
      if (feita.motivo !== 'aceito') return feita
      contas.marcarSegundoFator(t, sessao)
      for (const { ambiente, vinculo } of await clientesEmVigor(banco, uid, registro.ambientes))
        anotarAcesso(t, ambiente.id, {
          uid,
          nome: nomeDoContador(vinculo),
          empresas: vinculo.empresas,
          tipo: 'sessao',
          origem,
        })
      return feita
    })
    const { motivo } = conferencia
    if (motivo === 'aceito') return
    // A wrong code has no wait, so the details then hold just motivo; a repeated one adds, say, 21
    // seconds, which esperaDoCodigoRepetido reads from there.
    const espera = 'esperarSegundos' in conferencia ? { esperarSegundos: conferencia.esperarSegundos } : {}
    throw recusa(RECUSAS[motivo], { motivo, ...espera })
  },
})
