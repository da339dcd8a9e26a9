/*
 * Shows the window that reports, corrects or ends a leave (S-2230). The opening data seeds a local
 * form, modo decides which fields appear, and gerar sends the whole form through gerarDaPessoa
 * inside pedir. The window closes only after that call succeeds, so a failure leaves what was
 * typed in place.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { useState } from 'react'
import { ACIDENTES_DE_TRANSITO } from '@/afastamentos/atestado'
import { motivosDeAfastamento } from '@/cadastro/dominios'
import {
  DOENCA,
  FERIAS,
  MANDATO_SINDICAL,
  MOTIVOS_QUE_SOMAM_15_DIAS,
  QUEM_PAGA_NO_MANDATO,
  SEM_REMUNERACAO,
} from '@/cadastro/esocial/codigosDeAfastamento'
import type { Funcionario } from '@/cadastro/tipos'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { Janela } from '@/data/ui/janelas/Janela'
import type { Opcoes } from '@/data/ui/listas/opcoes'
import { Botao } from '@/data/ui/pagina/Botao'
import { gerarDaPessoa } from '../gerarDaPessoa'
import { Coluna } from '../pecas'
import { usePedido } from '../usePedido'

const TITULOS = { novo: 'Informar um afastamento', retificar: 'Corrigir o afastamento', encerrar: 'Informar o término' }

/**
 * modo picks the title and the visible fields and is kept out of the form; everything else becomes
 * form state and is spread into the request, so a field added here is sent too. An empty inicio or
 * fim means the day is not filled in.
 */
export interface AfastamentoAberto {
  modo: keyof typeof TITULOS
  afastamentoId: string
  codMotAfast: string
  inicio: string
  fim: string
  observacao?: string
  infoMesmoMtv?: string
  tpAcidTransito?: string
  cnpjSind?: string
  infOnusRemun?: string
}

/**
 * The id is created here rather than in gerar, so pressing the button again after a failure sends
 * the same afastamentoId.
 */
export const novoAfastamento = (): AfastamentoAberto => ({
  modo: 'novo',
  afastamentoId: novoId(),
  codMotAfast: DOENCA,
  inicio: '',
  fim: '',
})

/**
 * Vacations are left out of the reasons offered here; the rest take the id and nome shape used as
 * options by Selecao.
 */
const MOTIVOS = motivosDeAfastamento
  .filter(({ codigo }) => codigo !== FERIAS)
  .map(m => ({ id: m.codigo, nome: m.texto }))
const MESMA_DOENCA = { S: 'Sim', N: 'Não' }

interface Props {
  f: Funcionario
  aberto: AfastamentoAberto
  aoFechar: () => void
}

export function JanelaDoAfastamento({ f, aberto: { modo, ...inicial }, aoFechar }: Props) {
  // useState reads inicial on the first render only: passing another aberto to a mounted window
  // does not refill the form.
  const [form, setForm] = useState(inicial)
  const { ocupado, pedir } = usePedido()
  const mudar = (parte: Partial<typeof form>) => setForm(atual => ({ ...atual, ...parte }))
  // Controls both the display of the two health questions and whether their answers are sent.
  const deSaude = MOTIVOS_QUE_SOMAM_15_DIAS.includes(form.codMotAfast)
  const gerar = () =>
    pedir(async () => {
      // Answers survive in the form when the reason changes, so they are cleared on sending. With
      // 'S' chosen for a health reason and the reason then switched to one outside the list,
      // infoMesmoMtv goes as null; an unanswered '' also becomes null.
      const [infoMesmoMtv, tpAcidTransito] = [form.infoMesmoMtv, form.tpAcidTransito].map(v => (deSaude && v) || null)
      await gerarDaPessoa(f, 'S-2230', { ...form, tipo: 'central', infoMesmoMtv, tpAcidTransito })
      aoFechar()
      return 'Afastamento gerado como rascunho na Central do eSocial. Aprove em Pede ação para enviar.'
    })
  // Builds a select bound to one form field. An undefined field is shown as '', which keeps the
  // select controlled from the start.
  const escolha = (campo: keyof typeof form, rotulo: string, opcoes: Opcoes, vazio?: string) => (
    <CampoForm label={rotulo}>
      <Selecao
        value={form[campo] ?? ''}
        aoEscolher={valor => mudar({ [campo]: valor })}
        vazio={vazio}
        opcoes={opcoes}
      />
    </CampoForm>
  )
  // False only when ending a leave. Then the last day is the sole field and the button waits for
  // fim; in the other two modes the button waits for inicio, and fim may stay empty.
  const inteiro = modo !== 'encerrar'
  return (
    <Janela
      open
      salvando={ocupado}
      title={`${TITULOS[modo]} (S-2230)`}
      subtitulo={f.nome}
      aoFechar={aoFechar}
      footer={
        <Botao disabled={ocupado || !(inteiro ? form.inicio : form.fim)} onClick={gerar}>
          Gerar o afastamento
        </Botao>
      }
    >
      <Coluna>
        <p>Isto só informa o governo: a escala e a folha não mudam.</p>
        {inteiro && escolha('codMotAfast', 'Motivo', MOTIVOS)}
        <GradeDoFormulario minimo="11rem">
          {inteiro && (
            <CampoForm label="Primeiro dia afastado" required>
              <CampoData value={form.inicio} aoMudar={inicio => mudar({ inicio })} />
            </CampoForm>
          )}
          <CampoForm label="Último dia afastado" required={!inteiro}>
            <CampoData value={form.fim} aoMudar={fim => mudar({ fim })} />
          </CampoForm>
          {inteiro && deSaude && escolha('infoMesmoMtv', 'Mesma doença em 60 dias', MESMA_DOENCA, 'Não informar')}
          {inteiro && deSaude && escolha('tpAcidTransito', 'Acidente de trânsito', ACIDENTES_DE_TRANSITO, 'Não foi')}
          {inteiro && form.codMotAfast === MANDATO_SINDICAL && (
            <>
              <CampoForm label="CNPJ do sindicato" required>
                <CampoTexto value={form.cnpjSind ?? ''} maxLength={18} aoMudar={cnpjSind => mudar({ cnpjSind })} />
              </CampoForm>
              {escolha('infOnusRemun', 'Quem paga a remuneração', QUEM_PAGA_NO_MANDATO, 'Escolha')}
            </>
          )}
        </GradeDoFormulario>
        {inteiro && (
          <CampoForm label="Observação" required={form.codMotAfast === SEM_REMUNERACAO}>
            <CampoTexto value={form.observacao ?? ''} maxLength={255} aoMudar={observacao => mudar({ observacao })} />
          </CampoForm>
        )}
      </Coluna>
    </Janela>
  )
}
