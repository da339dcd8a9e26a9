import { type RubricaDaEmpresa, soRubricas } from '@/convencoes/rubricas/rubricaDaEmpresa'

const chaveDe = ({ dados: { natRubr, tpRubr, codIncCP, codIncIRRF, codIncFGTS } }: RubricaDaEmpresa) =>
  natRubr?.trim() ? [natRubr, tpRubr, codIncCP, codIncIRRF, codIncFGTS].join('|') : null

const veioDoPadrao = ({ origemDaLinha }: RubricaDaEmpresa) => origemDaLinha?.tipo === 'padrao'

/** De cada rubrica do padrão, as que a empresa já tinha com a mesma natureza, o mesmo tipo e as mesmas incidências. */
export function rubricasRepetidas(linhas: readonly RubricaDaEmpresa[]): Map<string, string[]> {
  const rubricas = soRubricas(linhas).filter(chaveDe)
  const proprias = new Map<string | null, string[]>()
  for (const linha of rubricas)
    if (!veioDoPadrao(linha) && !linha.desativada)
      proprias.set(chaveDe(linha), [...(proprias.get(chaveDe(linha)) ?? []), linha.codigo])
  return new Map(
    rubricas.filter(veioDoPadrao).flatMap(linha => {
      const iguais = proprias.get(chaveDe(linha))
      return iguais ? [[linha.codigo, iguais]] : []
    }),
  )
}
