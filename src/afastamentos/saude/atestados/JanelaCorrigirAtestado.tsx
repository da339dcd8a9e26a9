/*
 * Edits the details of a registered certificate without touching its days. The form starts from
 * values derived from the open certificate, and saving sends both the edited form and that
 * starting point to the correction action. Fields depend on the case: the CID needs permission to
 * read health data, and the two questions about illness and traffic accidents appear only when the
 * certificate takes those answers.
 */
import { useState } from 'react'
import { ACIDENTES_DE_TRANSITO } from '@/afastamentos/atestado'
import { CampoCid } from '@/afastamentos/ausencias/CampoCid'
import { hoje } from '@/data/calendario/fuso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoHora } from '@/data/ui/formulario/CampoHora'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { ligarAoFormulario } from '@/data/ui/formulario/ligarAoFormulario'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CAMPO_INTEIRO, GradeDoFormulario, LARGURA_ESTREITA } from '@/data/ui/formulario/secoes'
import { Janela } from '@/data/ui/janelas/Janela'
import { type AtestadoAberto, type Correcao, correcaoDe, corrigirAtestado, levaAsRespostas } from './acoesDoAtestado'
import { periodoDoAtestado } from './grupoDeAtestado'

export function JanelaCorrigirAtestado({ aberto, aoFechar }: { aberto: AtestadoAberto; aoFechar: () => void }) {
  // Kept in state so it is computed once, on opening. If it were derived on each render, a new
  // reading of the certificate would move the starting point under a form already being filled in.
  const [aoAbrir] = useState(() => correcaoDe(aberto))
  const [form, mudar] = useState(aoAbrir)
  const { gravar, gravando } = useGravacao()
  const campo = (nome: keyof Correcao) => ligarAoFormulario({ form, mudar }, nome)
  // Binds the controls that report plain text. The update starts from the latest state, not from
  // the form of this render, so two changes in quick succession do not erase each other.
  const valor = (nome: keyof Correcao) => ({
    value: form[nome],
    aoMudar: (texto: string) => mudar(atual => ({ ...atual, [nome]: texto })),
  })
  // The window closes only when the save reports success; otherwise it stays open with what was
  // typed.
  const salvar = async () =>
    (await gravar(() => corrigirAtestado(aberto, form, aoAbrir), 'corrigir o atestado')) && aoFechar()

  return (
    <Janela
      open
      title="Corrigir o atestado"
      subtitulo={`${periodoDoAtestado(aberto.atestado)} · para mudar os dias, cancele e registre de novo.`}
      aoFechar={aoFechar}
      principal={{ rotulo: 'Gravar', gravando, aoClicar: salvar }}
    >
      <GradeDoFormulario minimo={LARGURA_ESTREITA}>
        {aberto.leSaude && (
          <CampoForm label="CID" className={CAMPO_INTEIRO}>
            <CampoCid valor={form.cid} aoMudar={valor('cid').aoMudar} />
          </CampoForm>
        )}
        <CampoForm label="Emissão do papel">
          <CampoData {...valor('emitidoEm')} max={hoje()} />
        </CampoForm>
        <CampoForm label="Entregue em">
          <CampoData {...valor('diaDaEntrega')} max={hoje()} />
        </CampoForm>
        <CampoForm label="Hora da entrega">
          <CampoHora {...valor('horaDaEntrega')} />
        </CampoForm>
        {levaAsRespostas(aberto.atestado) && (
          <>
            <CampoForm label="É a mesma doença de um atestado dos últimos 60 dias?" className={CAMPO_INTEIRO}>
              <Selecao {...campo('mesmaDoenca')} vazio="Sem resposta" opcoes={{ true: 'Sim', false: 'Não' }} />
            </CampoForm>
            <CampoForm label="Acidente de trânsito" className={CAMPO_INTEIRO}>
              <Selecao {...campo('acidenteTransito')} vazio="Não foi" opcoes={ACIDENTES_DE_TRANSITO} />
            </CampoForm>
          </>
        )}
        <CampoForm label="Observação" className={CAMPO_INTEIRO}>
          <CaixaDeTexto {...campo('observacao')} rows={2} />
        </CampoForm>
      </GradeDoFormulario>
    </Janela>
  )
}
