import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { repetirSePodeIrMaisTarde } from '@/comunicacao/avisar/servidor/podeIrMaisTarde'
import { AVISOS_DE_ACESSO, type AvisoDeAcesso } from './acessos'

/** Manda à pessoa o que outra fez ao acesso dela, e espera o que for preciso pelo correio. */
export default gatilho<AvisoDeAcesso>({
  colecao: AVISOS_DE_ACESSO,
  quando: ({ antes }) => !antes,
  async executar({ ambiente, id, depois, em }, meios) {
    const { aviso, para, carta } = depois!
    const { enviarAviso } = await import('@/comunicacao/avisar/servidor/enviarAviso')
    const chave = `acesso/${id}`
    const desfecho = await enviarAviso(meios, { ambiente, aviso, chave, para, carta, jaContada: true })
    if (!desfecho.ok) repetirSePodeIrMaisTarde(desfecho.motivo, em)
    await meios.banco.apagar(`orgs/${ambiente}/${AVISOS_DE_ACESSO}/${id}`)
  },
})
