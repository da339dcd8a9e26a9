import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { clienteDaNoite, type FeitaOuExplicada, passarVolta } from '../../programar/servidor/clienteDaNoite'
import type { Ronda } from '../../tipos'

/** O telefone sem sinal diz o cliente que conhecia: de quem é o que se fez, só o diz o dia em que foi. */
export default gatilho<FeitaOuExplicada>({
  colecao: ['rondas_execucoes', 'rondas_justificativas'],
  // O motivo de uma emergência completa-se depois, e o telefone manda-o inteiro outra vez.
  quando: ({ antes, depois }) => !!depois?.rondaId && (!antes || antes.clienteId !== depois.clienteId),
  executar: ({ ambiente, colecao, id }, { banco }) =>
    banco.transacao(async t => {
      const raiz = `orgs/${ambiente}`
      const caminho = `${raiz}/${colecao}/${id}`
      const feita = await t.ler<FeitaOuExplicada>(caminho)
      const ronda = feita && (await t.ler<Ronda>(`${raiz}/rondas/${feita.rondaId}`))
      if (!ronda) return
      const clienteId = clienteDaNoite(ronda, feita)
      if (clienteId === (feita.clienteId ?? null)) return
      if (colecao === 'rondas_execucoes') await passarVolta(t, t, { raiz, id, clienteId })
      else t.atualizar(caminho, { clienteId })
    }),
})
