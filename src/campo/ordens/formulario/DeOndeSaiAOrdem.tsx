import { postosAtivos } from '@/cadastro/organizacao/situacaoDoPosto'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import type { ErrosPorCampo } from '@/data/ui/formulario/errosPorCampo'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { SEM_CADASTRO } from '@/data/ui/formulario/semCadastro'
import type { OrdemNova } from '../ordemDeServico'
import type { CadastrosDaOrdem, EscolhasDaOrdem } from './montarOrdem'

interface Props {
  form: OrdemNova
  cadastros: CadastrosDaOrdem
  erros: ErrosPorCampo
  escolher: (mudanca: EscolhasDaOrdem) => void
}

/** O que se escolhe para o resto da ordem sair preenchido. */
export function DeOndeSaiAOrdem({ form, cadastros, erros, escolher }: Props) {
  const postos = postosAtivos(cadastros.postos, form.postoId).filter(
    ({ clienteId }) => !form.clienteId || clienteId === form.clienteId,
  )

  return (
    <GradeDoFormulario>
      <CampoForm label="Contrato">
        <Selecao
          value={form.contratoId}
          aoEscolher={contratoId => escolher({ contratoId, clienteId: form.clienteId })}
          vazio="Sem contrato"
          buscar
        >
          {cadastros.contratos
            .filter(({ status, id }) => status !== 'Encerrado' || id === form.contratoId)
            .map(({ id, numero, clienteId }) => (
              <option key={id} value={id}>
                {numero} · {cadastros.clientes.find(cliente => cliente.id === clienteId)?.nome ?? 'sem cliente'}
              </option>
            ))}
        </Selecao>
      </CampoForm>
      <CampoForm label="Cliente" required error={erros.clienteId}>
        <Selecao
          value={form.clienteId}
          aoEscolher={clienteId => escolher({ clienteId, contratoId: '' })}
          vazio="Escolha"
          semOpcoes={SEM_CADASTRO.cliente}
          opcoes={cadastros.clientes}
          ordenar
          buscar
        />
      </CampoForm>
      <CampoForm label="Posto">
        <Selecao
          value={form.postoId}
          aoEscolher={postoId => escolher({ postoId })}
          vazio="Sem posto"
          opcoes={postos}
          ordenar
        />
      </CampoForm>
      <CampoForm label="Modelo">
        <Selecao value={form.modeloId} aoEscolher={modeloId => escolher({ modeloId })} opcoes={cadastros.modelos} />
      </CampoForm>
    </GradeDoFormulario>
  )
}
