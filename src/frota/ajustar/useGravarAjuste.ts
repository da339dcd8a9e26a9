import type { CamposDe } from '@nuvem/comum/colecoes'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { fraseDaFalha } from '../falhas'

/** Grava um pedaço dos ajustes da frota; os outros, e o que um colega mudou, ficam como estão. */
export function useGravarAjuste() {
  const { gravar, gravando } = useGravacao({ frase: fraseDaFalha('Não foi possível salvar', 'só o administrador') })
  const salvar = (antes: object, agora: CamposDe<'config/frota'>, feito: string, ler?: (guardado: never) => object) =>
    gravar(async () => {
      await gravarEdicao('config', 'frota', antes, agora, { criar: true, ler })
      return feito
    })
  return { salvar, gravando }
}
