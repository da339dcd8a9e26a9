/*
 * Builds the demo records of customised layouts: for each paper listed, a history of versions and
 * the one in force. Every model named becomes a dated version through its criar function. The last
 * version also supplies the layout of the current record, so the two agree.
 */
import { somarDias } from '@/data/calendario/dias'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import { MODELOS_DE_LAYOUT } from './modelosDeLayout'
import type { LayoutGuardado, VersaoDoLayout } from './tipos'

/** Que modelos cada papel teve, do primeiro ao de hoje. */
const DESENHADOS: readonly [papel: string, modelos: readonly string[]][] = [
  ['documento-da-empresa', ['enxuto', 'classico', 'barra']],
  ['carta-apresentacao', ['barra']],
]
const ENTRE_VERSOES = 40

/** Dois papéis com cabeçalho próprio. O tema geral fica desligado: ligado, mudaria os papéis de todas as salas. */
export const parte: ParteDaDemonstracao = {
  gerar: hoje =>
    DESENHADOS.flatMap(([papel, modelos]) => {
      const versoes = modelos.map((modelo, i): VersaoDoLayout => {
        // Versions sit 40 days apart and end 40 days before hoje: three models give offsets of
        // -120, -80 and -40 days, a single model just -40.
        const dia = somarDias(hoje, -ENTRE_VERSOES * (modelos.length - i))
        return {
          id: `${papel}-${i + 1}`,
          relatorio: papel,
          modo: 'proprio',
          layout: MODELOS_DE_LAYOUT.find(({ id }) => id === modelo)!.criar(),
          porUid: QUEM_ENTRA.admin.uid,
          porNome: QUEM_ENTRA.admin.nome,
          porEmail: null,
          em: `${dia}T14:2${i}:00.000Z`,
        }
      })
      const { layout, porNome } = versoes.at(-1)!
      const emVigor: LayoutGuardado = { id: papel, modo: 'proprio', layout, atualizadoPor: porNome }
      return [
        documento('layouts_documentos', emVigor),
        ...versoes.map(versao => documento('layouts_documentos_historico', versao)),
      ]
    }),
}
