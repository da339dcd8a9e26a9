import type { ReactNode } from 'react'
import { ehDiaIso } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { DesdeQuando } from '@/data/ui/formulario/DesdeQuando'
import { LinhaDeMarcar, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario, SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { MAXIMO_LETRAS_DO_MOTIVO } from '@/folha/contrato/registrarMudanca'
import { MOTIVOS_DA_MUDANCA, ROTULOS_DO_CONTRATO, rotuloDoValorDoContrato } from '@/folha/contrato/termos'
import { DatasDaMudanca } from './DatasDaMudanca'
import { DeEPara } from './DeEPara'
import { oQueValia } from './mudancasComPassado'
import type { PropsDaAba } from './tipos'
import type { DesdeQuandoDaParte } from './useDesdeQuandoDaFicha'
import type { MudancaEmCurso } from './useMudancaDoContrato'

const NotaDoMesFechado = ({ desde }: { desde: string | null }) =>
  ehDiaIso(desde) &&
  desde.slice(0, 7) < hoje().slice(0, 7) && (
    <NotaDoFormulario>
      Um mês já fechado não muda: a diferença dele aparece na Prévia da Folha, em “Diferenças do mês fechado”.
    </NotaDoFormulario>
  )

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
      <NotaDoMesFechado desde={desde} />
    </>
  )
}

function SalarioCargoOuJornada({ ficha }: PropsDaAba) {
  const { mudancaDoContrato: mudanca, erros } = ficha
  const { respostas, responder, explicacaoDaCorrecao } = mudanca
  return (
    <>
      {!respostas.correcao && <MotivoEDatas mudanca={mudanca} />}
      <LinhaDeMarcar
        checked={respostas.correcao}
        aoMudar={correcao => responder({ correcao })}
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
    </>
  )
}

function DesdeQuandoMudou({ mudancas, resposta, responder, error }: DesdeQuandoDaParte & { error?: string }) {
  return (
    <>
      <DesdeQuando
        valor={resposta}
        aoMudar={responder}
        valia={oQueValia(mudancas)}
        porMes={mudancas.every(({ porMes }) => porMes)}
        error={error}
      />
      <NotaDoMesFechado desde={resposta} />
    </>
  )
}

interface PropsDaCaixa {
  id: string
  titulo: string
  linhas: readonly Record<'campo' | 'rotulo' | 'de' | 'para', string>[]
  comErro: boolean
  children: ReactNode
}

const CaixaDaMudanca = ({ id, titulo, linhas, comErro, children }: PropsDaCaixa) => (
  <div data-erro-no-campo={comErro ? '' : undefined} className="rounded-lg border border-amber-300 bg-amber-50 p-4">
    <SecaoDoFormulario id={id} titulo={titulo}>
      <p>
        {linhas.map(({ campo, ...textos }) => (
          <DeEPara key={campo} {...textos} />
        ))}
      </p>
      {children}
    </SecaoDoFormulario>
  </div>
)

const DEPOIS_DO_PAGAMENTO: ReadonlySet<string> = new Set([
  'descontosRecorrentes',
  'insalubridadePct',
  'adicionalPericulosidade',
  'opcaoAdicional',
])

interface PropsDaMudanca extends PropsDaAba {
  /** Os descontos e os adicionais vêm depois do pagamento: só com eles, a pergunta fica logo abaixo. */
  depoisDosAdicionais?: true
}

/** Aparece quando o formulário troca o que o contrato de alguém já dizia. */
export function MudancaARegistrar({ ficha, depoisDosAdicionais }: PropsDaMudanca) {
  const { mudancaDoContrato, desdeQuando, erros } = ficha
  const { diferencas } = mudancaDoContrato
  const { mudancas } = desdeQuando.contrato
  if (!diferencas.length && !mudancas.length) return null
  const soDepois = !diferencas.length && mudancas.every(({ campo }) => DEPOIS_DO_PAGAMENTO.has(campo))
  if (soDepois !== !!depoisDosAdicionais) return null
  const datadas = diferencas.map(({ campo, de, para }) => ({
    campo,
    rotulo: ROTULOS_DO_CONTRATO[campo],
    de: rotuloDoValorDoContrato(campo, de),
    para: rotuloDoValorDoContrato(campo, para),
  }))
  return (
    <CaixaDaMudanca
      id="mudanca-do-contrato"
      titulo="Mudança de contrato"
      linhas={[...datadas, ...mudancas.flatMap(({ linhas }) => linhas)]}
      comErro={!!erros.mudancaDoContrato}
    >
      {diferencas.length ? (
        <SalarioCargoOuJornada ficha={ficha} />
      ) : (
        <DesdeQuandoMudou {...desdeQuando.contrato} error={erros.mudancaDoContrato} />
      )}
    </CaixaDaMudanca>
  )
}

/** Aparece quando o formulário troca o que a pessoa já recebia. */
export function MudancaDosBeneficios({ ficha: { desdeQuando, erros } }: PropsDaAba) {
  const { mudancas } = desdeQuando.beneficios
  if (!mudancas.length) return null
  return (
    <CaixaDaMudanca
      id="mudanca-dos-beneficios"
      titulo="Mudança de benefícios"
      linhas={mudancas.flatMap(({ linhas }) => linhas)}
      comErro={!!erros.mudancaDosBeneficios}
    >
      <DesdeQuandoMudou {...desdeQuando.beneficios} error={erros.mudancaDosBeneficios} />
    </CaixaDaMudanca>
  )
}
