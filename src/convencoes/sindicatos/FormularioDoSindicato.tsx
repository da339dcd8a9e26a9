/*
 * Drawer for creating a union or editing a stored one. The fields edit a draft made from the
 * stored record, and saving validates that draft against the record and the other unions before
 * writing it. Without edit permission the same drawer opens for reading: the fields are disabled
 * and a close button takes the place of the save action.
 */
import { cnpjValido, formatarCnpj } from '@/data/texto/documento'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { BotaoCancelar } from '@/data/ui/janelas/BotaoCancelar'
import { Gaveta } from '@/data/ui/janelas/Gaveta'
import { CampoDeCategoria } from '../cargos/CampoDeCategoria'
import type { Sindicato } from '../instrumentos'
import { cnpjInteiro } from '../regua/enquadrarPessoa'
import { errosDoSindicato, gravarSindicato, type SindicatoEditado, sindicatoEmEdicao } from './gravarSindicato'
import { CampoDeEscolha } from './pecas'
import type { TelaDosSindicatos } from './useTelaDosSindicatos'

const REPRESENTA = { laboral: 'Os empregados (laboral)', patronal: 'As empresas (patronal)' }

interface Props {
  tela: TelaDosSindicatos
  /**
   * Null means a new union; it also changes the title and leaves out the subtitle.
   */
  guardado: Sindicato | null
  aoFechar: () => void
}

export function FormularioDoSindicato({ tela: { regua, pode }, guardado, aoFechar }: Props) {
  // The draft starts from the stored record, or from an empty form when there is none, and typing
  // changes only the draft.
  const { form, mudar } = useRascunho(() => sindicatoEmEdicao(guardado))
  const { gravar, gravando } = useGravacao()
  // Lets each field send just its own change; the remaining fields come from the current draft.
  const trocar = (campos: Partial<SindicatoEditado>) => mudar({ ...form, ...campos })
  // Has a value only when cnpjInteiro accepts the typed text. The field then shows it formatted,
  // and until then shows the text exactly as typed, so the mask does not get in the way of typing.
  const cnpj = cnpjInteiro(form.cnpj)

  // The stored record and the full list go along because the check needs more than the draft
  // itself.
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDoSindicato(form, guardado, regua.sindicatos))

  // Invalid fields stop here, before any write. If the write does not succeed the drawer stays
  // open, and what was typed is not lost.
  async function salvar() {
    if (cobrarErros()) return
    if (await gravar(() => gravarSindicato(form, guardado, regua.sindicatos), 'gravar o sindicato')) aoFechar()
  }

  // The CNPJ field locks when the stored number is already valid, so a missing or invalid one can
  // still be filled in. The test looks at the stored record and not at the draft, or the field
  // would lock as soon as the last digit was typed. The state is turned to capitals on entry: "rj"
  // becomes "RJ".
  return (
    <Gaveta
      aberto
      aoFechar={aoFechar}
      titulo={guardado?.nome ?? 'Novo sindicato'}
      subtitulo={guardado && (guardado.tipo === 'patronal' ? 'Sindicato patronal' : 'Sindicato dos empregados')}
      rodape={!pode.editar && <BotaoCancelar>Fechar</BotaoCancelar>}
      principal={pode.editar && { rotulo: 'Salvar', gravando, aoClicar: salvar }}
    >
      <fieldset disabled={!pode.editar} className="flex min-w-0 flex-col gap-4">
        <CampoForm label="Nome" required error={erros.nome}>
          <CampoTexto value={form.nome} aoMudar={nome => trocar({ nome })} />
        </CampoForm>
        <CampoForm label="CNPJ" error={erros.cnpj} hint="Vai na admissão e nas alterações do eSocial.">
          <CampoTexto
            inputMode="numeric"
            disabled={cnpjValido(guardado?.cnpj)}
            value={cnpj ? formatarCnpj(cnpj) : form.cnpj}
            aoMudar={cnpj => trocar({ cnpj })}
          />
        </CampoForm>
        <CampoDeEscolha
          label="Representa"
          valor={form.tipo}
          opcoes={REPRESENTA}
          aoMudar={tipo => trocar({ tipo: tipo as Sindicato['tipo'] })}
        />
        <CampoDeCategoria label="Categoria" value={form.categoria} aoMudar={categoria => trocar({ categoria })} />
        <CampoForm label="Estado (UF) da base">
          <CampoTexto maxLength={2} value={form.uf} aoMudar={uf => trocar({ uf: uf.toUpperCase() })} />
        </CampoForm>
        <CampoForm label="Municípios da base" hint="Separados por vírgula. Em branco, o estado inteiro.">
          <CampoTexto
            placeholder="Rio de Janeiro, Niterói"
            value={form.municipios}
            aoMudar={municipios => trocar({ municipios })}
          />
        </CampoForm>
        <LinhaDeMarcar
          checked={form.categoriaDiferenciada}
          aoMudar={categoriaDiferenciada => trocar({ categoriaDiferenciada })}
          detalhe="Ex.: motoristas. Só vale para a empresa se o sindicato patronal dela assinou a convenção."
        >
          Categoria diferenciada
        </LinhaDeMarcar>
      </fieldset>
    </Gaveta>
  )
}
