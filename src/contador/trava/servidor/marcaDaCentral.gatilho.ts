/*
 * Carries a change of access or sequence in the ambiente mark through to the records: seals,
 * today's values, past months and, last, the lock, which has to be judged on fields already
 * updated.
 */
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { lerMarcaDaCentral } from '@/data/contador/marcaDaCentral'

type Ambiente = { centralContador?: unknown }

const marcaDe = (ambiente: Ambiente | null) => lerMarcaDaCentral(ambiente?.centralContador)

/** Também termina a publicação que uma queda do servidor tenha deixado sem chegar aos campos. */
export default gatilho<Ambiente>({
  colecao: '/orgs',
  quando({ antes, depois }) {
    const era = marcaDe(antes)
    const ficou = marcaDe(depois)
    // The lock itself is not compared, so the mark that religarATrava writes does not fire this
    // again.
    return !!antes && ficou.sequencia > 0 && (era.acesso !== ficou.acesso || era.sequencia !== ficou.sequencia)
  },
  async executar({ id: orgId, antes }, { banco }) {
    const { aplicarValores, congelarSelos } = await import('./aplicarValores')
    const { refazerOsMeses } = await import('./refazerOsMeses')
    const { religarATrava } = await import('./religarATrava')
    await congelarSelos(banco, orgId)
    await aplicarValores(banco, orgId, { desdeSeq: marcaDe(antes).sequencia })
    await refazerOsMeses(banco, orgId, marcaDe(antes).sequencia)
    await religarATrava(banco, orgId)
  },
})
