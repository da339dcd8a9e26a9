import { gravarEdicao } from '@/data/gravacao/edicao'
import type { EventosConfig } from '../tipos'
import { cadastroParaGravar, type FormularioDoCadastro, formularioDoCadastro } from './formularioDoCadastro'

/** Os cargos de fábrica não estão guardados, e não foi um colega que os tirou. */
const comoSeGrava = (guardada: EventosConfig) => cadastroParaGravar(formularioDoCadastro(guardada))

export const gravarCadastro = (aoAbrir: FormularioDoCadastro, form: FormularioDoCadastro): Promise<void> =>
  gravarEdicao('config', 'eventos', cadastroParaGravar(aoAbrir), cadastroParaGravar(form), {
    ler: comoSeGrava,
    criar: true,
  })
