import type { Funcionario } from '@/cadastro/tipos'
import { type Publicacao, publicarNoPortal } from '@/comunicacao/publicados/publicarNoPortal'
import { type Acompanhamento, emFatias } from '@/data/trabalho/emFatias'
import type { FolhaManual } from './montarFolhas'
import { papelDaFolhaManual } from './papelDaFolhaManual'
import { textoDoPeriodo } from './periodo'

/** `fichas` na ordem das folhas. Repetir não faz mal: o que já está no portal fica como está. */
export const publicarFolhas = (
  folhas: readonly FolhaManual[],
  fichas: readonly Funcionario[],
  publicadoPor: string,
  acompanhamento: Acompanhamento,
): Promise<Publicacao[]> =>
  emFatias(
    folhas,
    (folha, i) =>
      publicarNoPortal({
        funcionarioId: fichas[i]!.id,
        empresaId: fichas[i]!.empresaId ?? '',
        tipo: 'espelho',
        // Só com o mês, a folha em branco tomaria o lugar do espelho que a pessoa talvez já tenha respondido.
        referencia: `${folha.periodo.ate}-manual`,
        titulo: `Folha de ponto manual — ${textoDoPeriodo(folha.periodo.de, folha.periodo.ate)}`,
        html: papelDaFolhaManual(folha),
        logoDataUrl: folha.empresa?.logoDataUrl,
        publicadoPor,
      }),
    acompanhamento,
  )
