/*
 * Turns an ator's permissions and role into the flags that the agenda's actions consult.
 */
import { corrigeOPonto } from '@/ponto/frequencia/acessoDaFrequencia'
import { type Ator, atorPode, temPapel } from '@/sessao/permissoes/ator'
import type { DireitosNaAgenda } from './dia/acoesDaPessoaNoDia'

export function direitosNaAgenda(ator: Ator): DireitosNaAgenda {
  // Both permissions are required, and marcarFalta and trocar build on them; aprovarFalta asks for
  // `editar` without `inserir`.
  const editar = atorPode(ator, 'inserir') && atorPode(ator, 'editar')
  return {
    editar,
    marcarFalta: editar && atorPode(ator, 'escalaMarcarFalta'),
    aprovarFalta: atorPode(ator, 'editar') && atorPode(ator, 'escalaAprovarFalta'),
    ajustarPonto: corrigeOPonto(ator),
    trocar: editar && atorPode(ator, 'escalaTrocaLancar'),
    tirarTurno: temPapel(ator, 'Admin', 'Operacional') && atorPode(ator, 'excluir'),
  }
}
