/*
 * Edits the INSS follow-up of one leave in a modal form. The stored record is flattened into
 * strings when the window mounts, each input writes back to that single form state, and saving
 * rebuilds the record, validates it and sends it through the zeroed-schedule action. A validation
 * or action error shows in the footer and the window stays open; it closes after a successful
 * save.
 */
import { useState } from 'react'
import { diaBr } from '@/data/calendario/textos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoHora } from '@/data/ui/formulario/CampoHora'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CAMPO_INTEIRO, GradeDoFormulario, SubsecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { Janela } from '@/data/ui/janelas/Janela'
import { podeZerarEscalas } from '@/escalas/zerar/direitos'
import { useAcaoDaEscalaZerada } from '@/escalas/zerar/useAcaoDaEscalaZerada'
import { useAuth } from '@/sessao/contexto'
import {
  ANALISES_DO_PEDIDO,
  CAMPOS_DO_ACOMPANHAMENTO,
  type CampoDoAcompanhamento,
  ESPECIES_DO_BENEFICIO,
  type PeriodoDoInss,
  QUEM_PEDE,
  RESULTADOS_DO_EXAME_DE_RETORNO,
  SITUACOES_DO_BENEFICIO,
  TAMANHO_DOS_TEXTOS,
  validarAcompanhamentoInss,
} from './acompanhamento'

/**
 * The form holds the medical examination's day and hour apart, while the record keeps them joined
 * in periciaEm.
 */
type Campo = CampoDoAcompanhamento | 'periciaHora'

interface Props {
  periodo: PeriodoDoInss
  nome: string
  /**
   * Handed to the window and also called once a save succeeds.
   */
  aoFechar: () => void
}

/**
 * Turns each follow-up field into a string, with null or missing becoming an empty one, so that
 * the inputs are always controlled.
 */
function formularioDe(periodo: PeriodoDoInss): Record<Campo, string> {
  const { inss } = periodo
  // Older periods kept especie and alta on the period itself; those values fill in when the
  // follow-up has none, and the next save writes them into the follow-up.
  const guardado = { ...inss, especie: inss?.especie || periodo.especieInss, altaEm: inss?.altaEm || periodo.altaInss }
  const campos = Object.fromEntries(CAMPOS_DO_ACOMPANHAMENTO.map(campo => [campo, String(guardado[campo] ?? '')]))
  // "2026-03-10T09:30" becomes "2026-03-10" and "09:30". An empty value splits into a single empty
  // piece, hence the default for the hour.
  const [periciaEm = '', periciaHora = ''] = campos.periciaEm!.split('T')
  // periciaEm comes after the spread so that the bare day replaces the joined value.
  return { ...campos, periciaEm, periciaHora } as Record<Campo, string>
}

export function JanelaAcompanhamentoInss({ periodo, nome, aoFechar }: Props) {
  const { ator } = useAuth()
  const { ocupado, erro, setErro, executar } = useAcaoDaEscalaZerada()
  // Computed on the first render alone: a later change to periodo does not overwrite what the user
  // is typing, and showing another period needs a fresh mount.
  const [form, setForm] = useState(() => formularioDe(periodo))
  // The follow-up as it stood when the window opened, frozen by never taking the setter. It goes
  // along with the save, so the action receives both the starting point and the new values. It
  // does not include the especie and alta borrowed from the period.
  const [aoAbrir] = useState(periodo.inss ?? {})
  const mudar = (campo: Campo) => (valor: string) => setForm(atual => ({ ...atual, [campo]: valor }))

  // Validates before sending, so a rejected form never reaches the action.
  async function salvar() {
    // Both parts empty give an empty string, which is stored as null. With just one filled, as in
    // "2025-03-20T", the join is still made so that validation rejects it instead of silently
    // dropping the half that was typed.
    const periciaEm = (form.periciaEm || form.periciaHora) && `${form.periciaEm}T${form.periciaHora}`
    const { inss, erro } = validarAcompanhamentoInss({ ...form, periciaEm })
    if (!inss) return setErro(erro)
    // A falsy result leaves the window open with the typed values intact.
    if (await executar({ acao: 'inss', periodoId: periodo.id, inss, aoAbrir }, 'Acompanhamento do INSS gravado.'))
      aoFechar()
  }

  // These three helpers are called as plain functions rather than rendered as components. A
  // component defined in here would have a new identity at each render, and its input would be
  // remounted and lose focus.
  const data = (campo: Campo, label: string) => (
    <CampoForm label={label}>
      <CampoData value={form[campo]} aoMudar={mudar(campo)} />
    </CampoForm>
  )
  const texto = (campo: Campo, label: string, maximo: number) => (
    <CampoForm label={label}>
      <CampoTexto maxLength={maximo} value={form[campo]} aoMudar={mudar(campo)} />
    </CampoForm>
  )
  // The blank option stands for no choice and is saved as null. Sorting is turned off, so the
  // options follow the order of the tables, which for situacao is the order of the stages.
  const escolha = (campo: Campo, label: string, opcoes: Readonly<Record<string, string>>) => (
    <CampoForm label={label}>
      <Selecao ordenar={false} value={form[campo]} aoEscolher={mudar(campo)} vazio="—" opcoes={opcoes} />
    </CampoForm>
  )

  // The text limits come from the table that validation uses to cut, so what fits in the input is
  // kept whole. The benefit number accepts 20 characters because it may be typed with punctuation,
  // which validation strips before storing. The CAT date is shown just for a work accident, but a
  // value already stored stays in the form and is sent back on save.
  return (
    <Janela
      open
      size="lg"
      aoFechar={aoFechar}
      title={`INSS — ${nome}`}
      subtitulo={`Afastamento desde ${diaBr(periodo.inicioEfetivo ?? periodo.inicio) || '—'}. Só o Admin e o RH veem estes dados.`}
      footer={
        erro && (
          <Aviso gravidade="impede" papel="alert" className="w-full">
            {erro}
          </Aviso>
        )
      }
      principal={{
        rotulo: 'Salvar o acompanhamento',
        gravando: ocupado,
        disabled: !podeZerarEscalas(ator),
        aoClicar: salvar,
      }}
    >
      <div className="flex flex-col gap-5 *:first:border-t-0 *:first:pt-0">
        <SubsecaoDoFormulario titulo="Pedido">
          <GradeDoFormulario minimo="13rem">
            {escolha('pedidoPor', 'Quem pediu', QUEM_PEDE)}
            {data('pedidoEm', 'Data do pedido')}
            {texto('protocolo', 'Protocolo', TAMANHO_DOS_TEXTOS.protocolo)}
            {escolha('analise', 'Como o INSS analisa', ANALISES_DO_PEDIDO)}
            {data('periciaEm', 'Dia da perícia')}
            <CampoForm label="Hora da perícia">
              <CampoHora value={form.periciaHora} aoMudar={mudar('periciaHora')} />
            </CampoForm>
            <div className={CAMPO_INTEIRO}>
              {texto('periciaLocal', 'Local da perícia', TAMANHO_DOS_TEXTOS.periciaLocal)}
            </div>
          </GradeDoFormulario>
        </SubsecaoDoFormulario>
        <SubsecaoDoFormulario titulo="Benefício">
          <GradeDoFormulario minimo="13rem">
            {escolha('situacao', 'Situação', SITUACOES_DO_BENEFICIO)}
            {texto('numeroBeneficio', 'Número do benefício (NB)', 20)}
            {escolha('especie', 'Espécie', ESPECIES_DO_BENEFICIO)}
            {data('dib', 'Início (DIB)')}
            {data('dcb', 'Cessação (DCB)')}
            {data('prorrogacaoPedidaEm', 'Prorrogação pedida em')}
            {periodo.motivo === 'inss-acidente' && data('catEmitidaEm', 'CAT emitida em')}
          </GradeDoFormulario>
        </SubsecaoDoFormulario>
        <SubsecaoDoFormulario
          titulo="Volta"
          descricao="A alta não devolve a escala: registre a volta na Escala zerada."
        >
          <GradeDoFormulario minimo="13rem">
            {data('altaEm', 'Alta do INSS')}
            {data('asoEm', 'Exame de retorno (ASO)')}
            {escolha('asoResultado', 'Resultado do exame', RESULTADOS_DO_EXAME_DE_RETORNO)}
            {data('convocadaEm', 'Convocada a voltar em')}
            <CampoForm label="Observação" className={CAMPO_INTEIRO}>
              <CaixaDeTexto
                rows={2}
                maxLength={TAMANHO_DOS_TEXTOS.observacao}
                value={form.observacao}
                aoMudar={mudar('observacao')}
              />
            </CampoForm>
          </GradeDoFormulario>
        </SubsecaoDoFormulario>
      </div>
    </Janela>
  )
}
