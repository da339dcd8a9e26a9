import { gravarEdicao } from '@/data/gravacao/edicao'
import type { RotaDaNoite } from '../tipos'
import { type FormularioDaRota, formularioDaRota, type NomesDaRota, rotaParaGravar } from './formularioDaRota'

export const gravarRota = (
  id: string,
  aoAbrir: FormularioDaRota,
  form: FormularioDaRota,
  nomes: NomesDaRota,
): Promise<void> =>
  gravarEdicao('eventos_rotas', id, rotaParaGravar(aoAbrir, nomes), rotaParaGravar(form, nomes), {
    // A casa pode ter mudado de nome ou de lugar desde então: não foi um colega que mudou a rota.
    ler: (guardada: RotaDaNoite) => rotaParaGravar(formularioDaRota(guardada, guardada.data), nomes),
  })
