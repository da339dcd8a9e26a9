import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { agoraEmISO, paraISO } from '@/data/calendario/fuso'
import type { Ronda } from '../../tipos'

const estaParada = (ronda: Pick<Ronda, 'status'> | null): boolean => ronda?.status === 'Inativo'

/** A ronda que volta não responde pelas noites em que esteve inativa: guarda-se de quando até quando. */
export default gatilho<Ronda>({
  colecao: 'rondas',
  quando: ({ antes, depois }) => !!depois && estaParada(antes) !== estaParada(depois),
  executar: ({ ambiente, id, antes }, { banco }) =>
    banco.transacao(async t => {
      const caminho = `orgs/${ambiente}/rondas/${id}`
      const ronda = await t.ler<Ronda>(caminho)
      if (!ronda) return
      const { pausas = [] } = ronda
      const aberta = pausas.find(({ ate }) => !ate)
      const agora = agoraEmISO()
      if (estaParada(ronda)) {
        if (!aberta) t.atualizar(caminho, { pausas: [...pausas, { de: agora, ate: null }] })
      } else if (aberta) t.atualizar(caminho, { pausas: pausas.map(p => (p === aberta ? { ...p, ate: agora } : p)) })
      // Parada antes de isto se guardar: o que se sabe é quando a mudaram pela última vez.
      else if (estaParada(antes) && !pausas.length)
        t.atualizar(caminho, { pausas: [{ de: paraISO(antes!.atualizadoEm) || agora, ate: agora }] })
    }),
})
