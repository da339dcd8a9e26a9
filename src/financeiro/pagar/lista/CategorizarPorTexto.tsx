/*
 * Offers to move accounts whose category exists as text into the chart of accounts, one choice per
 * distinct text. The loose accounts are grouped on each render; the notice opens a dialog, and
 * `escolhas` holds what the person picks there on top of the suggested categories. Applying turns
 * each chosen group back into its accounts and hands the pairs to `categorizar`.
 */
import { useState } from 'react'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { Despesa } from '@/data/lancamentos/despesa'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { JanelaDeAcao } from '@/data/ui/janelas/JanelaDeAcao'
import { Botao } from '@/data/ui/pagina/Botao'
import { SeletorDeCategoria } from '../../plano/seletores'
import { usePlanoDeContas } from '../../plano/usePlanoDeContas'
import { agruparPorTextoDeCategoria, type GrupoDeTexto } from './agruparPorTextoDeCategoria'
import { categorizar } from './categorizar'

/** As contas que ainda só têm a categoria em texto, de uma importação ou de um registro antigo. */
export function CategorizarPorTexto({ despesas }: { despesas: readonly Despesa[] }) {
  const { categorias } = usePlanoDeContas()
  // `undefined` means the dialog is closed and a Map, even an empty one, means it is open. Opening
  // starts from a new Map, so picks from an earlier visit are dropped.
  const [escolhas, setEscolhas] = useState<ReadonlyMap<string, string>>()
  const soltas = despesas.filter(({ categoriaId, status }) => !categoriaId && status !== 'Cancelada')
  const { grupos, semTexto } = agruparPorTextoDeCategoria(soltas, categorias)
  // A pick of '' ("Deixar como está") must beat the suggestion, hence `??` and not `||`: with
  // 'des-utilidades' suggested and '' picked, the result is '' and the group is left out.
  const escolhaDe = ({ texto, categoriaId }: GrupoDeTexto) => escolhas?.get(texto) ?? categoriaId ?? ''

  // Untouched groups that carry a suggestion count as chosen, so the dialog can be applied without
  // any pick.
  const escolhidos = grupos.filter(escolhaDe)
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    categoria: !escolhidos.length && 'Escolha a categoria.',
  }))

  async function aplicar() {
    if (cobrarErros()) return
    // The `!` below holds because the group ids come from these same `soltas` in the same render.
    const porId = mapaPorId(soltas)
    return categorizar(
      escolhidos.flatMap(grupo => grupo.ids.map(id => ({ conta: porId.get(id)!, categoriaId: escolhaDe(grupo) }))),
    )
  }

  const abrir = (
    <Botao variante="secundario" onClick={() => setEscolhas(new Map())}>
      Categorizar pelo texto
    </Botao>
  )
  return (
    <>
      {grupos.length > 0 && (
        <Aviso gravidade="info" acoes={abrir}>
          {pluralizar(soltas.length - semTexto, 'lançamento tem', 'lançamentos têm')} a categoria só em texto, fora do
          plano de contas.
        </Aviso>
      )}
      {escolhas && (
        <JanelaDeAcao
          title="Categorizar pelo texto antigo"
          aoFechar={() => setEscolhas(undefined)}
          principal={{ rotulo: 'Aplicar', oQueSeFazia: 'categorizar', fazer: aplicar }}
        >
          {grupos.map((grupo, i) => (
            <CampoForm
              key={grupo.texto}
              label={grupo.texto}
              error={i === 0 && erros.categoria}
              hint={`${grupo.quantos} lançamento(s) · ${formatarCentavos(grupo.valorCentavos)}${grupo.origem ? ' · sugerida pelo texto' : ''}`}
            >
              <SeletorDeCategoria
                vazio="Deixar como está"
                value={escolhaDe(grupo)}
                aoMudar={id => setEscolhas(new Map(escolhas).set(grupo.texto, id))}
              />
            </CampoForm>
          ))}
          {semTexto > 0 && (
            <p>
              {pluralizar(semTexto, 'lançamento não tem', 'lançamentos não têm')} texto nenhum: escolha-os na lista para
              categorizar.
            </p>
          )}
        </JanelaDeAcao>
      )}
    </>
  )
}
