import type { Funcionario } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import { matriculaNoEsocial, referenciaDaPessoa } from './contrato'

/** O que todo rascunho de uma pessoa tem. A matrícula entra no fato: quem é readmitido começa outra história. */
export const rascunhoDaPessoa = <Entrada extends object>(
  ficha: Funcionario,
  entrada: Entrada,
  dia: Dia,
  qual = '',
) => ({
  fato: `${ficha.id}_${matriculaNoEsocial(ficha)}${qual}`,
  entrada,
  referencia: referenciaDaPessoa(ficha),
  rotulo: ficha.nome,
  competencia: dia.slice(0, 7),
})
