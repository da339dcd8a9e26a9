import { hoje } from '@/data/calendario/fuso'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario, SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { MAXIMO_LETRAS_DO_MOTIVO } from '@/folha/contrato/registrarMudanca'
import { MOTIVOS_DA_MUDANCA, ROTULOS_DO_CONTRATO, rotuloDoValorDoContrato } from '@/folha/contrato/termos'
import type { PropsDaAba } from './contrato'
import { DatasDaMudanca } from './DatasDaMudanca'
import { DeEPara } from './DeEPara'
import type { MudancaEmCurso } from './useMudancaDoContrato'

function MotivoEDatas({ mudanca }: { mudanca: MudancaEmCurso }) {
  const { respostas, responder, aceitaEfeitoRetroativo } = mudanca
  const desde = (aceitaEfeitoRetroativo && respostas.dtEf) || respostas.aPartirDe
  return (
    <>
      <GradeDoFormulario>
        <CampoForm label="Motivo da mudança" required>
          <Selecao value={respostas.motivo} aoEscolher={motivo => responder({ motivo })}>
            <option value="">Selecione…</option>
            {Object.entries(MOTIVOS_DA_MUDANCA).map(([motivo, { rotulo }]) => (
              <option key={motivo} value={motivo}>
                {rotulo}
              </option>
            ))}
          </Selecao>
        </CampoForm>
        <CampoForm label="Detalhe do motivo" required={respostas.motivo === 'outro'}>
          <CampoTexto
            value={respostas.motivoTexto}
            maxLength={MAXIMO_LETRAS_DO_MOTIVO}
            aoMudar={motivoTexto => responder({ motivoTexto })}
          />
        </CampoForm>
        <DatasDaMudanca datas={respostas} comEfeitoRetroativo={aceitaEfeitoRetroativo} mudar={responder} />
      </GradeDoFormulario>
      {desde && desde.slice(0, 7) < hoje().slice(0, 7) && (
        <NotaDoFormulario>
          Um mês já fechado não muda: a diferença dele aparece na Prévia da Folha, em “Diferenças do mês fechado”.
        </NotaDoFormulario>
      )}
    </>
  )
}

/** Aparece quando o formulário troca o salário, o cargo ou a jornada de quem já os tinha. */
export function MudancaARegistrar({ ficha }: PropsDaAba) {
  const { mudancaDoContrato: mudanca, erros } = ficha
  const { diferencas, respostas, responder, explicacaoDaCorrecao } = mudanca
  if (!diferencas.length) return null
  return (
    <div
      data-erro-no-campo={erros.mudancaDoContrato ? '' : undefined}
      className="rounded-lg border border-amber-300 bg-amber-50/60 p-4"
    >
      <SecaoDoFormulario id="mudanca-do-contrato" titulo="Mudança de contrato">
        <p>
          {diferencas.map(({ campo, de, para }) => (
            <DeEPara
              key={campo}
              rotulo={ROTULOS_DO_CONTRATO[campo]}
              de={rotuloDoValorDoContrato(campo, de)}
              para={rotuloDoValorDoContrato(campo, para)}
            />
          ))}
        </p>
        {!respostas.correcao && <MotivoEDatas mudanca={mudanca} />}
        <LinhaDeMarcar
          checked={respostas.correcao}
          onChange={correcao => responder({ correcao })}
          detalhe="O valor estava errado na ficha; o contrato não mudou."
        >
          É correção de erro de digitação
        </LinhaDeMarcar>
        {explicacaoDaCorrecao.map(frase => (
          <NotaDoFormulario key={frase}>{frase}</NotaDoFormulario>
        ))}
        {erros.mudancaDoContrato && !explicacaoDaCorrecao.includes(erros.mudancaDoContrato) && (
          <p className="text-sm text-red-700">{erros.mudancaDoContrato}</p>
        )}
      </SecaoDoFormulario>
    </div>
  )
}
