/*
 * Window for registering an amendment to a contract, with a live preview of its consequences.
 * Every change to the draft is validated again and, when valid, applied to a copy of the contract;
 * that copy feeds the warnings about amounts left to charge and about an already registered end.
 * Nothing is written until the user confirms. At that point the change is computed anew with the
 * author's name and the current time, saved against the original contract, and the window closes
 * if the save succeeded.
 */
import { useState } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario, LARGURA_ESTREITA } from '@/data/ui/formulario/secoes'
import { Janela } from '@/data/ui/janelas/Janela'
import { useAuth } from '@/sessao/contexto'
import type { Contrato } from '../../tipos'
import { avisoDoFimRegistrado, type EncerramentoDeContrato } from '../contratoSituacao'
import { FaltaCobrar } from '../FaltaCobrar'
import { contratoComOAditivo, problemaDoAditivo, type RascunhoDoAditivo, TIPOS_DE_ADITIVO } from './aditivos'

/**
 * `contrato` is the baseline for validation, for the preview and for the saved edit.
 * `encerramentos` is used only to work out the warnings and is never written here.
 */
interface Props {
  contrato: Contrato
  encerramentos: readonly EncerramentoDeContrato[]
  aoFechar: () => void
}

export function JanelaDoAditivo({ contrato, encerramentos, aoFechar }: Props) {
  const { ator } = useAuth()
  const { gravar, gravando } = useGravacao()
  // The suggested number counts the existing amendments: with 2 on the contract it reads `Aditivo
  // 3`, and with none, or no list at all, `Aditivo 1`. It is ordinary text that the user can
  // replace. The end date starts empty while mudarVigencia starts on.
  const [form, setForm] = useState<RascunhoDoAditivo>({
    tipo: 'prazo',
    numero: `Aditivo ${(contrato.aditivos?.length ?? 0) + 1}`,
    data: hoje(),
    descricao: '',
    mudarVigencia: true,
    novaVigenciaFim: '',
    valorMensalCentavos: 0,
  })
  // Merges over the draft, so switching `tipo` hides fields without clearing them: an end date
  // typed under 'prazo' is still in the form after moving to 'valor'. The whole draft goes to the
  // functions in aditivos, which receive `tipo` along with it.
  const mudar = (mudanca: Partial<RascunhoDoAditivo>) => setForm({ ...form, ...mudanca })
  // Computed on every render. Its text appears in the footer, announced to screen readers, and any
  // non-empty value disables the Registrar button.
  const problema = problemaDoAditivo(form, contrato)
  // Contract as it would look after the amendment, for preview only, hence the blank author and
  // throwaway timestamp. While the draft has a problem it is the unchanged contract, so before and
  // after are equal and a half-typed date does not produce misleading warnings.
  const depois = problema ? contrato : { ...contrato, ...contratoComOAditivo(contrato, form, '', new Date()) }
  // Compares the contract before and after against the registered closings; a falsy result leaves
  // the note out.
  const fimRegistrado = avisoDoFimRegistrado(contrato, depois, encerramentos)

  async function registrar() {
    // Rebuilt rather than taken from `depois`, because this version is the one stored and must
    // carry the real author and the moment of saving. It holds just the changes, while `depois` is
    // a full contract.
    const mudanca = contratoComOAditivo(contrato, form, ator?.nome ?? '', new Date())
    const gravou = await gravar(async () => {
      // Receives the original contract together with the change, so the edit is expressed against
      // what the user had on screen.
      await gravarEdicao('contratos', contrato.id, contrato, mudanca)
      // The sentence about the new end appears only when the change includes a filled vigenciaFim;
      // an amendment that leaves the term alone gets the short message.
      return `Aditivo registrado.${mudanca.vigenciaFim ? ` A vigência vai até ${diaBr(mudanca.vigenciaFim)}.` : ''}`
    }, 'registrar o aditivo')
    // A failed save leaves the window open with the draft intact, so the user can retry without
    // typing it again.
    if (gravou) aoFechar()
  }

  return (
    <Janela
      open
      size="lg"
      title="Registrar aditivo"
      subtitulo={contrato.numero}
      aoFechar={aoFechar}
      footer={
        <span aria-live="polite" className="text-sm text-amber-800">
          {problema}
        </span>
      }
      principal={{ rotulo: 'Registrar', gravando, disabled: !!problema, aoClicar: registrar }}
    >
      <div className="flex flex-col gap-4">
        <GradeDoFormulario minimo={LARGURA_ESTREITA}>
          <CampoForm label="O que muda" required>
            <Selecao value={form.tipo} aoEscolher={tipo => mudar({ tipo })} opcoes={TIPOS_DE_ADITIVO} />
          </CampoForm>
          <CampoForm label="Identificação">
            <CampoTexto value={form.numero} aoMudar={numero => mudar({ numero })} />
          </CampoForm>
          <CampoForm label="Assinado em" required>
            <CampoData value={form.data} aoMudar={data => mudar({ data })} />
          </CampoForm>
        </GradeDoFormulario>
        {form.tipo === 'prazo' && (
          <>
            <LinhaDeMarcar
              role="switch"
              checked={form.mudarVigencia}
              aoMudar={mudarVigencia => mudar({ mudarVigencia })}
            >
              Mudar a vigência do contrato
            </LinhaDeMarcar>
            <CampoForm label="Nova vigência até" required={form.mudarVigencia} className="sm:max-w-56">
              <CampoData value={form.novaVigenciaFim} aoMudar={novaVigenciaFim => mudar({ novaVigenciaFim })} />
            </CampoForm>
          </>
        )}
        <FaltaCobrar antes={contrato} depois={depois} encerramentos={encerramentos} />
        {fimRegistrado && <NotaDoFormulario tom="atencao">{fimRegistrado}</NotaDoFormulario>}
        {form.tipo === 'valor' && (
          <>
            <CampoForm label="Valor mensal do aditivo" className="sm:max-w-56">
              <CampoDinheiro
                valueCents={form.valorMensalCentavos}
                aoMudar={valorMensalCentavos => mudar({ valorMensalCentavos })}
              />
            </CampoForm>
            <NotaDoFormulario tom="atencao">
              Este registro não muda o valor que fatura. Para mudar, use Editar ou o reajuste na aba Financeiro.
            </NotaDoFormulario>
          </>
        )}
        <CampoForm label="Descrição" required>
          <CaixaDeTexto
            placeholder="Ex.: prorroga a vigência por 12 meses."
            value={form.descricao}
            aoMudar={descricao => mudar({ descricao })}
          />
        </CampoForm>
        <NotaDoFormulario>A via assinada se anexa em Documentos, logo ao lado.</NotaDoFormulario>
      </div>
    </Janela>
  )
}
