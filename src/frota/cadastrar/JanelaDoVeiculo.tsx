/*
 * Draws the dialog that registers a vehicle or edits an existing one, and hands the finished draft
 * to be saved. One draft object feeds the sections, and each change comes back through a shared
 * merge function, so no section keeps a copy of its own. The draft is checked when someone saves,
 * after the client and contract lists have been read if the chosen post needs them. The dialog
 * closes itself once a save gives a result. Whether the user is an Admin decides both what is
 * shown and what may be written about people.
 */
import { hoje } from '@/data/calendario/fuso'
import { estadoDasLeituras, seTiverAcesso } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { useDepoisDeLer } from '@/data/leituras/useDepoisDeLer'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { FormularioEmJanela } from '@/data/ui/formulario/FormularioEmJanela'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario, SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { SeletorDePessoas } from '@/data/ui/pessoas/SeletorDePessoas'
import { useCentrosDeCusto } from '@/financeiro/plano/useCentrosDeCusto'
import { useAuth } from '@/sessao/contexto'
import { atorPode, temPapel } from '@/sessao/permissoes/ator'
import { fraseDaFalha } from '../falhas'
import { estadoDoVeiculo } from '../regras/frota'
import type { Veiculo } from '../tipos'
import type { Frota } from '../useFrota'
import { errosDoVeiculo, formularioDoVeiculo, kmDoCadastro, resumoDosDocumentos } from './formularioDoVeiculo'
import {
  type PropsDaSecao,
  SecaoDaDocumentacao,
  SecaoDaIdentificacao,
  SecaoDoConsumo,
  SecaoDosServicos,
} from './SecoesDoVeiculo'
import { salvarVeiculo } from './salvarVeiculo'
import { usePessoasDaEquipe } from './usePessoasDaEquipe'

interface Props {
  /** Nulo para cadastrar um. */
  veiculo: Veiculo | null
  frota: Frota
  aoFechar: () => void
}

const SecaoDasPessoas = ({ form, mudar }: PropsDaSecao) => {
  // This hook sits inside the section, not in the dialog, so the team list is asked for only when
  // the section is mounted, which happens for an Admin alone.
  const pessoas = usePessoasDaEquipe()
  return (
    <SecaoDoFormulario id="pessoas" titulo="Quem cuida deste carro">
      <GrupoForm label="Confirmam a saída e dão baixa na volta">
        <SeletorDePessoas
          pessoas={pessoas}
          escolhidas={form.recebedores}
          aoMudar={recebedores => mudar({ recebedores })}
          vazio="As mesmas pessoas da frota inteira."
        />
      </GrupoForm>
      <GrupoForm label="Fazem a vistoria mensal">
        <SeletorDePessoas
          pessoas={pessoas}
          escolhidas={form.responsaveisMensal}
          aoMudar={responsaveisMensal => mudar({ responsaveisMensal })}
          vazio="As mesmas pessoas da frota inteira."
        />
      </GrupoForm>
    </SecaoDoFormulario>
  )
}

export function JanelaDoVeiculo({ veiculo, frota: { config }, aoFechar }: Props) {
  const { ator } = useAuth()
  // Used twice, and both uses must agree: it shows the people section, and it goes to the save as
  // escolhePessoas, without which veiculoAGravar leaves the four people fields out of the record.
  const ehAdmin = !!ator && temPapel(ator, 'Admin')
  // Null while registering, so the later reading of estado gives an empty naRuaCom and the
  // identification section has nobody to name.
  const estado = veiculo && estadoDoVeiculo(veiculo)
  const { data: postos } = useCollection('postos')
  // Clients and contracts keep the whole reading, not just its data, because the save needs to
  // know what state each one is in.
  const dosClientes = useCollection('clientes')
  const dosContratos = useCollection('contratos')
  const { data: empresas } = useCollection('empresas')
  const { paraEscolha: centros } = useCentrosDeCusto()
  const { gravar, gravando } = useGravacao({ frase: fraseDaFalha('Não foi possível gravar') })
  const { form, salvo, alterado, mudar } = useRascunho(() => formularioDoVeiculo(veiculo))
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDoVeiculo(form))
  // The merge starts from the draft handed to the updater, not from the form of this render. It is
  // shallow: a section that changes one document or one service must send the whole documentos or
  // programados object, or its siblings would be lost.
  const secao: PropsDaSecao = { form, erros, mudar: campos => mudar(atual => ({ ...atual, ...campos })) }

  // O carro guarda o cliente e o contrato do posto; quem não os pode ler grava sem eles.
  const doPosto =
    form.postoId && form.postoId !== veiculo?.alocacao?.postoId
      ? [seTiverAcesso(dosClientes), seTiverAcesso(dosContratos)]
      : []
  // The save waits for clients and contracts only when the post is filled in and differs from the
  // one already allocated. With the car at p1 and p1 still chosen, doPosto is empty and nothing is
  // awaited, since alocar can keep the old allocation; moving to p2, or registering with a post,
  // waits for both. A null result means the form has errors.
  const salvarLido = useDepoisDeLer(estadoDasLeituras(...doPosto), async () =>
    cobrarErros()
      ? null
      : salvarVeiculo({
          form,
          aoAbrir: salvo,
          veiculo,
          cadastros: { postos, clientes: dosClientes.data, contratos: dosContratos.data },
          quem: { nome: ator?.nome ?? '', escolhePessoas: ehAdmin },
        }),
  )
  async function salvar() {
    // Closes only on a truthy result, so a form stopped by its errors stays open with the draft
    // intact.
    if (await gravar(salvarLido)) aoFechar()
  }

  // The ids listed in secoes must equal the ids of the sections drawn below, and "pessoas" enters
  // both under the same condition. The inspection model list keeps an inactive model if the car
  // already uses it; otherwise the current choice would vanish from its own field. The document
  // summary takes the car's kmAtual, and falls back on the typed km only when there is no car yet,
  // so a stored 0 still counts.
  return (
    <FormularioEmJanela
      tipo={veiculo ? 'Veículo da frota' : undefined}
      titulo={veiculo ? veiculo.placa || veiculo.modelo : 'Novo veículo'}
      alterada={alterado}
      aoFechar={aoFechar}
      secoes={[
        { id: 'identificacao', titulo: 'Identificação' },
        { id: 'lugar', titulo: 'Onde fica' },
        { id: 'documentacao', titulo: 'Documentos' },
        { id: 'servicos', titulo: 'Serviços programados' },
        { id: 'consumo', titulo: 'Consumo previsto' },
        ...(ehAdmin ? [{ id: 'pessoas', titulo: 'Quem cuida' }] : []),
      ]}
      principal={{
        rotulo: veiculo ? 'Salvar' : 'Cadastrar',
        gravando,
        disabled: !ator || !atorPode(ator, veiculo ? 'editar' : 'inserir'),
        aoClicar: salvar,
      }}
    >
      <SecaoDaIdentificacao
        novo={!veiculo}
        naRuaCom={estado?.estado === 'em-uso' ? estado.comNome || 'outra pessoa' : ''}
        {...secao}
      />
      <SecaoDoFormulario id="lugar" titulo="Onde fica">
        <GradeDoFormulario>
          <CampoForm label="Empresa">
            <Selecao
              value={form.empresaId}
              vazio="Sem empresa"
              opcoes={empresas.map(({ id, nome }) => ({ id, nome: nome ?? id }))}
              aoEscolher={empresaId => secao.mudar({ empresaId })}
            />
          </CampoForm>
          <CampoForm label="Posto" hint="O carro que fica num posto conta como alocado.">
            <Selecao
              value={form.postoId}
              vazio="Na base"
              ordenar
              opcoes={postos.map(({ id, nome }) => ({ id, nome: nome ?? id }))}
              aoEscolher={postoId => secao.mudar({ postoId })}
            />
          </CampoForm>
          {centros.length > 0 && (
            <CampoForm label="Centro de custo">
              <Selecao
                value={form.centroCustoId}
                vazio="Sem centro de custo"
                opcoes={centros}
                aoEscolher={centroCustoId => secao.mudar({ centroCustoId })}
              />
            </CampoForm>
          )}
          <CampoForm label="Modelo de vistoria">
            <Selecao
              value={form.modeloVistoriaId}
              vazio="O da frota"
              opcoes={config.modelos.filter(({ ativo, id }) => ativo || id === form.modeloVistoriaId)}
              aoEscolher={modeloVistoriaId => secao.mudar({ modeloVistoriaId })}
            />
          </CampoForm>
        </GradeDoFormulario>
      </SecaoDoFormulario>
      <SecaoDaDocumentacao
        resumo={resumoDosDocumentos(form, veiculo?.kmAtual ?? kmDoCadastro(form), hoje(), config.vencimentos)}
        {...secao}
      />
      <SecaoDosServicos {...secao} />
      <SecaoDoConsumo {...secao} />
      {ehAdmin && <SecaoDasPessoas {...secao} />}
    </FormularioEmJanela>
  )
}
