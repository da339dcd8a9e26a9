import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { ehIdDeCelular } from '@/escalas/batidas/tiposDeBatida'
import type { Ponto } from '../../tipos'

/**
 * O celular que se perde com batidas por entregar, e depois aparece, traz os números que o novo da mesma pessoa já usou: fica como
 * outro aparelho, e o arquivo fiscal de cada um não repete nenhum.
 */
export default gatilho<Ponto>({
  colecao: 'pontos',
  quando: ({ antes, depois }) => !antes && !!depois?.nsr && ehIdDeCelular(depois.dispositivoId),
  async executar({ ambiente, id, depois }, { banco }) {
    const pontos = `orgs/${ambiente}/pontos` as const
    const { dispositivoId, nsr } = depois!
    await banco.transacao(async t => {
      const numeroUsadoEm = async (aparelho: string) => {
        const filtros: [string, '==', unknown][] = [
          ['dispositivoId', '==', aparelho],
          ['nsr', '==', nsr],
        ]
        return (await t.buscar(pontos, { filtros })).some(batida => batida.id !== id)
      }
      let aparelho = dispositivoId!
      for (let vez = 2; await numeroUsadoEm(aparelho); vez++) aparelho = `${dispositivoId}-${vez}`
      // Quem foi apagado do sistema levou as suas batidas.
      if (aparelho !== dispositivoId && (await t.ler(`${pontos}/${id}`)))
        t.atualizar(`${pontos}/${id}`, { dispositivoId: aparelho })
    })
  },
})
