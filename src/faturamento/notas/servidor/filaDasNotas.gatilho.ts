import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { NotaFiscalServico } from '../../tipos'
import { notaEmAndamento } from '../situacaoDaNota'
import { caminhoDaNota } from './guardados'

/** As notas só andam por aqui: um gatilho roda num processo de cada vez, e volta sozinho se o processo morrer no meio. */
export default gatilho<NotaFiscalServico>({
  colecao: 'notas_fiscais',
  quando: ({ antes, depois }) => !!depois?.chamada && depois.chamada !== antes?.chamada,
  async executar({ ambiente, id, depois }, meios) {
    const raiz = `orgs/${ambiente}`
    const nota = await meios.banco.ler<NotaFiscalServico>(caminhoDaNota(raiz, id))
    // Com a Sefin fora do ar as chamadas se acumulam: basta a mais nova.
    if (!nota || nota.chamada !== depois?.chamada || !notaEmAndamento(nota)) return
    const { andarComANota } = await import('./andarComANota')
    await andarComANota(meios, ambiente, { banco: meios.banco, raiz, nota })
  },
})
