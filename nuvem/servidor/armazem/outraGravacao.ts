import type { Armazem } from './porta'

/** O mesmo armazém, que grava de outro jeito. */
export const comOutraGravacao = (armazem: Armazem, gravar: Armazem['gravar']): Armazem => ({
  historia: armazem.historia,
  consultar: consulta => armazem.consultar(consulta),
  contar: consulta => armazem.contar(consulta),
  mudancasDesde: (consulta, seq) => armazem.mudancasDesde(consulta, seq),
  ouvir: aoGravar => armazem.ouvir(aoGravar),
  alcancar: (ambiente, seq) => armazem.alcancar(ambiente, seq),
  fechar: () => armazem.fechar(),
  gravar,
})
