/*
 * Draws the window where one measurement is created, edited, closed and billed. A single edit
 * state from `useEdicaoDaMedicao` is shared by every section and by the footer buttons, so a
 * change in one section shows at once in the others. The contract section rebuilds the measurement
 * when the contract or the month changes, and the buttons follow its status.
 */
import { competenciaPorExtenso } from '@/data/calendario/textos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { FormularioEmJanela } from '@/data/ui/formulario/FormularioEmJanela'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario, SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { SEM_CADASTRO } from '@/data/ui/formulario/semCadastro'
import { BotaoCancelar } from '@/data/ui/janelas/BotaoCancelar'
import { Botao } from '@/data/ui/pagina/Botao'
import { useEmpresa } from '@/sessao/empresa'
import { CampoDaCompetencia } from '../../emitir/CampoDaCompetencia'
import { SecaoDoAtesto } from './SecaoDoAtesto'
import { SecaoDoImr } from './SecaoDoImr'
import { SecaoDosPostos } from './SecaoDosPostos'
import { SecaoDosValores } from './SecaoDosValores'
import { type PropsDaSecao, useEdicaoDaMedicao } from './useEdicaoDaMedicao'
import type { DadosDasMedicoes } from './useMedicoes'

/**
 * Contract and month go to `montar` as a pair, each field sending its new value with the other's
 * current one. The contract locks once the measurement has an id; the month stays editable while
 * it is open. The repetition warning gives way to a validation error on the month, so the two
 * don't appear together.
 */
function SecaoDoContrato({
  edicao: { medicao, aberta, montar, repetida, erros },
  dados,
}: PropsDaSecao & { dados: DadosDasMedicoes }) {
  const { pertenceEmpresa } = useEmpresa()
  const { id, contratoId, competencia } = medicao
  // The measurement's own contract stays in the list even when it belongs to a company outside the
  // current selection; otherwise an existing measurement would show an empty choice.
  const contratos = [...dados.contratos.values()].filter(um => um.id === contratoId || pertenceEmpresa(um.empresaId))
  return (
    <SecaoDoFormulario id="contrato" titulo="Contrato e mês">
      <GradeDoFormulario>
        <CampoForm label="Contrato" required error={erros.contratoId}>
          <Selecao
            buscar
            ordenar
            disabled={!!id}
            value={contratoId}
            aoEscolher={valor => montar(valor, competencia)}
            semOpcoes={SEM_CADASTRO.contrato}
            vazio="Escolha"
            opcoes={contratos.map(um => ({
              id: um.id,
              nome: [um.numero, dados.clientes.get(um.clienteId)?.nome].filter(Boolean).join(' · '),
            }))}
          />
        </CampoForm>
        <CampoForm label="Competência" required error={erros.competencia}>
          <CampoDaCompetencia
            id="mes-medido"
            disabled={!aberta}
            valor={competencia}
            aoMudar={mes => montar(contratoId, mes)}
          />
        </CampoForm>
      </GradeDoFormulario>
      {repetida && !erros.competencia && <Aviso className="mt-3">{repetida}</Aviso>}
    </SecaoDoFormulario>
  )
}

/**
 * Whatever action is running disables every button here, so two of them can't overlap.
 */
function Botoes({ edicao: { medicao, aberta, fazendo, salvar, fechar, reabrir, faturar } }: PropsDaSecao) {
  if (aberta)
    return (
      <>
        <Botao variante="secundario" disabled={!!fazendo} onClick={salvar}>
          Salvar
        </Botao>
        <Botao disabled={!!fazendo} onClick={fechar}>
          {fazendo === 'fechar' ? 'Fechando…' : 'Fechar a medição'}
        </Botao>
      </>
    )
  // Past the open stage, an attested measurement can't be reopened, and only the status `Fechada`
  // offers the invoice. One that is billed and attested therefore shows neither button.
  return (
    <>
      {!medicao.atesto?.atestadoEm && (
        <Botao variante="secundario" disabled={!!fazendo} onClick={reabrir}>
          Reabrir
        </Botao>
      )}
      {medicao.status === 'Fechada' && (
        <Botao disabled={!!fazendo} onClick={faturar}>
          {fazendo === 'faturar' ? 'Gerando…' : 'Gerar a fatura'}
        </Botao>
      )}
    </>
  )
}

/** Sem `id`, uma medição nova. */
export function JanelaDaMedicao({
  dados,
  id,
  aoFechar,
}: {
  dados: DadosDasMedicoes
  id: string
  aoFechar: () => void
}) {
  // Called once and passed down whole: a section calling the hook by itself would edit a separate
  // copy.
  const edicao = useEdicaoDaMedicao(dados, id)
  const { medicao, cobertura, fazendo } = edicao
  // Postos is flagged when a new count is needed or coverage has pending items, and Atesto when
  // the client diverged and hasn't attested since.
  return (
    <FormularioEmJanela
      tipo={medicao.id ? `Medição ${medicao.status.toLowerCase()}` : 'Nova medição'}
      titulo={[medicao.clienteNome, competenciaPorExtenso(medicao.competencia)].filter(Boolean).join(' · ')}
      aoFechar={aoFechar}
      alterada={edicao.alterado}
      salvando={!!fazendo}
      secoes={[
        { id: 'contrato', titulo: 'Contrato e mês' },
        { id: 'postos', titulo: 'Postos', alerta: edicao.contarDeNovo || cobertura.pendencias.length > 0 },
        { id: 'imr', titulo: 'Indicadores (IMR)' },
        { id: 'valores', titulo: 'Valores' },
        {
          id: 'atesto',
          titulo: 'Atesto do cliente',
          alerta: !!medicao.atesto?.divergencia && !medicao.atesto.atestadoEm,
        },
      ]}
      rodape={
        <>
          <BotaoCancelar variante="fantasma" disabled={!!fazendo}>
            Voltar à lista
          </BotaoCancelar>
          <Botoes edicao={edicao} />
        </>
      }
    >
      <SecaoDoContrato edicao={edicao} dados={dados} />
      <SecaoDosPostos edicao={edicao} />
      <SecaoDoImr edicao={edicao} />
      <SecaoDosValores edicao={edicao} />
      <SecaoDoAtesto edicao={edicao} />
      {edicao.janelaDaTriagem}
    </FormularioEmJanela>
  )
}
