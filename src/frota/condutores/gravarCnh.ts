import { agoraEmISO } from '@/data/calendario/fuso'
import { gravarEdicao } from '@/data/gravacao/edicao'
import type { CnhDoCondutor, PessoaDaFrota } from '../tipos'

export type FormularioDaCnh = Pick<CnhDoCondutor, 'numero' | 'categorias' | 'validade'>

/** Só o que se mudou: a validade que um colega renovou entretanto não volta à antiga. */
export const gravarCnh = (
  { uid, nome }: PessoaDaFrota,
  aoAbrir: FormularioDaCnh,
  form: FormularioDaCnh,
  quem: PessoaDaFrota,
): Promise<void> =>
  gravarEdicao('frota_condutores', uid, aoAbrir, form, {
    criar: true,
    sempre: {
      nome: nome.slice(0, 120),
      atualizadoPorUid: quem.uid,
      atualizadoPorNome: quem.nome,
      atualizadoEm: agoraEmISO(),
    },
  })
