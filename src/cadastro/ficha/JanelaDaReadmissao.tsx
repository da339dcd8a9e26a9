/*
 * Opens a new contract for someone who had left. The form borrows position, salary and company
 * from the stored ficha but leaves admission and registration blank, so these two have to be given
 * anew. `errosDaReadmissao` checks the form against the stored ficha before `readmitirFicha`
 * writes, and the window closes only once the write succeeds. The notices around the fields depend
 * on what is being typed, so they appear and vanish as the form changes.
 */
import { useState } from 'react'
import { diaBr } from '@/data/calendario/textos'
import { useCollection } from '@/data/leituras/ganchos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Janela } from '@/data/ui/janelas/Janela'
import { empresasAtivas } from '../empresas/empresasAtivas'
import { errosDaReadmissao, passamOsAdicionais, seguePertoDaExperiencia } from '../readmissao'
import { readmitirFicha } from '../saida/fichaDeColaborador'
import type { Cargo, Funcionario } from '../tipos'
import { ehEmpregado } from '../vinculo'

interface Props {
  guardada: Funcionario
  cargos: readonly Cargo[]
  aoFechar: () => void
}

/**
 * Puts the current position first, then the positions not marked inactive, with the Set dropping
 * the repeat. `ativo` left undefined counts as active; only `false` excludes. The current one is
 * kept even when inactive, or the select would have no option for its own value: with 'Porteiro'
 * current and inactive and 'Vigia' active, the result is ['Porteiro', 'Vigia'].
 */
const cargosAEscolher = (cargos: readonly Cargo[], atual: string) => [
  ...new Set([...(atual ? [atual] : []), ...cargos.flatMap(({ ativo, nome }) => (ativo === false ? [] : nome))]),
]

export function JanelaDaReadmissao({ guardada, cargos, aoFechar }: Props) {
  // These stay the stored values for as long as the window is open. `cargo` is later compared with
  // `form.cargo` to decide whether to warn that the additions of the old position do not carry
  // over, so the two must not be merged.
  const { cargo = '', salarioCentavos = 0, empresaId = '' } = guardada
  const [form, setForm] = useState({ admissao: '', matricula: '', cargo, salarioCentavos, empresaId })
  const empresas = empresasAtivas(useCollection('empresas').data)
  // Spreads the form of the current render, so fields that change together belong in a single
  // call.
  const mudar = (campos: Partial<typeof form>) => setForm({ ...form, ...campos })
  const { gravar, gravando } = useGravacao()
  // The callback closes over `form`, so the check runs on the values of the current render and on
  // the ficha as stored.
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDaReadmissao(guardada, form))

  async function salvar() {
    // A truthy answer means there are errors to show beside the fields, and nothing is sent.
    if (cobrarErros()) return
    const readmitiu = await gravar(async () => {
      // The select works with an empty string for no company; it becomes undefined here so that ''
      // is not sent as an id. The spread comes first, because in the opposite order
      // `form.empresaId` would overwrite the conversion.
      await readmitirFicha({ fichaId: guardada.id, ...form, empresaId: form.empresaId || undefined })
      return `Readmissão em ${diaBr(form.admissao)}. Falta o posto e o rosto no relógio.`
    }, 'readmitir')
    // After a failed write the window stays open with what was typed.
    if (readmitiu) aoFechar()
  }

  return (
    <Janela
      open
      title="Readmitir"
      subtitulo={guardada.nome}
      aoFechar={aoFechar}
      principal={{ rotulo: 'Readmitir', gravando, aoClicar: salvar }}
    >
      <div className="flex flex-col gap-4">
        {ehEmpregado(guardada) && !guardada.rescisaoId && (
          <Aviso>
            O acerto do contrato que acabou não foi confirmado aqui. Se ainda é devido, confirme-o antes: depois de
            readmitir, ele já não se calcula.
          </Aviso>
        )}
        <GradeDoFormulario>
          <CampoForm label="Nova admissão" required error={erros.admissao}>
            <CampoData value={form.admissao} aoMudar={admissao => mudar({ admissao })} />
          </CampoForm>
          <CampoForm label="Nova matrícula" required error={erros.matricula}>
            <CampoTexto value={form.matricula} aoMudar={matricula => mudar({ matricula })} />
          </CampoForm>
          {empresas.length > 1 && (
            <CampoForm label="Empresa">
              <Selecao
                value={form.empresaId}
                aoEscolher={empresaId => mudar({ empresaId })}
                opcoes={empresas.map(({ id, nome, apelido }) => ({ id, nome: apelido || nome }))}
                ordenar
              />
            </CampoForm>
          )}
          <CampoForm label="Cargo">
            <Selecao
              value={form.cargo}
              aoEscolher={cargo => mudar({ cargo })}
              vazio="Selecione…"
              opcoes={cargosAEscolher(cargos, cargo)}
            />
          </CampoForm>
          <CampoForm label="Salário" error={erros.salario}>
            <CampoDinheiro valueCents={form.salarioCentavos} aoMudar={salarioCentavos => mudar({ salarioCentavos })} />
          </CampoForm>
        </GradeDoFormulario>
        {seguePertoDaExperiencia(guardada, form) && (
          <Aviso>
            A experiência acabou há menos de seis meses: pela CLT, art. 452, o novo contrato vale por prazo
            indeterminado. Confira o vínculo na ficha.
          </Aviso>
        )}
        <ul className="flex list-disc flex-col gap-1 pl-5 text-sm text-slate-700">
          <li>As férias, o 13º e o banco de horas recomeçam da nova admissão.</li>
          <li>A pessoa volta sem posto e sem rosto no relógio: ponha-os de novo.</li>
          {!passamOsAdicionais(cargo, form.cargo) && (
            <li>Os adicionais do cargo anterior não passam: marque em Contrato os do novo.</li>
          )}
          <li>
            Os benefícios continuam como estavam, menos os planos por adesão, que acabaram com o contrato, e os
            descontos que se repetiam ficam desligados: confira-os.
          </li>
          <li>A nova admissão também tem de ir ao eSocial, até a véspera do primeiro dia.</li>
          <li>O contrato que acabou fica guardado nesta aba, com o acerto dele.</li>
        </ul>
      </div>
    </Janela>
  )
}
