import { useRef, useState } from 'react'
import { NOMES_DAS_CATEGORIAS } from '@/convencoes/categorias'
import { NOMES_DAS_FUNCOES } from '@/convencoes/funcaoDoCargo'
import type { FeriadoNo12x36 } from '@/convencoes/instrumentos'
import type { ConvencaoDaBiblioteca } from '@/convencoes/tipos'
import { SeletorDeArquivo } from '@/data/arquivos/SeletorDeArquivo'
import { UFS } from '@/data/endereco/ufs'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoHora } from '@/data/ui/formulario/CampoHora'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { ListaRepetivel } from '@/data/ui/formulario/ListaRepetivel'
import { LinhaDeMarcar, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { RodapeDoFormulario } from '@/data/ui/formulario/RodapeDoFormulario'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { BlocoDaJanela, Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import {
  concorrentesDoFormulario,
  errosDaConvencao,
  type FormularioDaConvencao,
  fimDaAnterior,
  NOTURNO_DE_SEMPRE,
  pisoVazio,
} from './formulario'
import { salvarConvencao } from './salvarConvencao'
import { TabelaDeFuncoes } from './TabelaDeFuncoes'

const TIPOS: Record<FormularioDaConvencao['tipo'], string> = {
  cct: 'Convenção (entre sindicatos)',
  act: 'Acordo de uma empresa',
  sentencaNormativa: 'Sentença normativa',
}
const REGISTROS: Record<FormularioDaConvencao['situacaoRegistro'], string> = {
  registrada: 'Registrada',
  assinada: 'Assinada, por registrar',
}
const FERIADOS: Record<FeriadoNo12x36, string> = {
  'como-dia-comum': 'Extra de dia comum',
  'como-feriado': 'Extra de feriado',
}
const MESES = Array.from({ length: 12 }, (_, i) => String(i + 1).padStart(2, '0'))

interface Props {
  inicial: FormularioDaConvencao
  convencoes: readonly ConvencaoDaBiblioteca[]
  /** O que veio do extrato lido, por subir. */
  pdfDoExtrato: File | null
  aoFechar: () => void
}

export function JanelaDaConvencao({ inicial, convencoes, pdfDoExtrato, aoFechar }: Props) {
  const [form, setForm] = useState(inicial)
  const mudar = (campos: Partial<FormularioDaConvencao>) => setForm(atual => ({ ...atual, ...campos }))
  const [pdf, setPdf] = useState(pdfDoExtrato)
  const seletor = useRef<HTMLInputElement>(null)
  const notify = useToast()
  const { gravar, gravando } = useGravacao({
    frase: erro => (erro as Error | null)?.message || 'Não consegui guardar a convenção.',
  })
  // A lista já mostra a que está a caminho, e ela não concorre consigo mesma.
  const guardadas = gravando ? [] : convencoes
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDaConvencao(form, guardadas))
  // Cada função que se corrige é outro objeto.
  const deAntes = new Set(inicial.tabelaDeFuncoes)
  const aoLado = concorrentesDoFormulario(form, guardadas)

  async function salvar() {
    if (cobrarErros()) return
    const feito = await gravar(async () => {
      const desfecho = await salvarConvencao(form, inicial, pdf)
      if ('frase' in desfecho) return desfecho.frase
      notify(desfecho.erroDoPdf, 'error')
      return ''
    })
    if (feito) aoFechar()
  }

  const { alimentacao, noturno } = form
  return (
    <Janela
      open
      size="xl"
      title={form.id ? 'Corrigir a convenção' : 'Nova convenção'}
      subtitulo="Vale em todos os clientes assim que se guarda."
      alterada={form !== inicial || pdf !== null}
      salvando={gravando}
      onClose={aoFechar}
      footer={<RodapeDoFormulario salvando={gravando} rotulo="Guardar" aoSalvar={salvar} />}
    >
      {form.naoLido.length > 0 && (
        <NotaDoFormulario tom="atencao" className="mb-4">
          Não achei no PDF: {form.naoLido.join(', ')}. Preencha à mão.
        </NotaDoFormulario>
      )}
      <GradeDoFormulario>
        <CampoForm label="Nome" required error={erros.nome} className="col-span-full">
          <CampoTexto value={form.nome} aoMudar={nome => mudar({ nome })} />
        </CampoForm>
        <CampoForm label="Tipo">
          <Selecao ordenar={false} value={form.tipo} opcoes={TIPOS} aoEscolher={tipo => mudar({ tipo })} />
        </CampoForm>
        {form.tipo === 'act' && (
          <CampoForm label="CNPJ da empresa que assinou" required error={erros.empresaCnpj}>
            <CampoTexto value={form.empresaCnpj} aoMudar={empresaCnpj => mudar({ empresaCnpj })} />
          </CampoForm>
        )}
        <CampoForm label="Categoria">
          <Selecao
            ordenar={false}
            value={form.categoria}
            opcoes={NOMES_DAS_CATEGORIAS}
            aoEscolher={categoria => mudar({ categoria })}
          />
        </CampoForm>
        <CampoForm label="Estado">
          <Selecao value={form.uf} opcoes={UFS} aoEscolher={uf => mudar({ uf })} />
        </CampoForm>
        <CampoForm
          label="Municípios"
          hint="Separados por vírgula; em branco, o estado inteiro."
          className="col-span-full"
        >
          <CaixaDeTexto rows={2} value={form.municipios} aoMudar={municipios => mudar({ municipios })} />
        </CampoForm>
        <CampoForm label="Sindicato dos trabalhadores">
          <CampoTexto value={form.sindicatoLaboral} aoMudar={sindicatoLaboral => mudar({ sindicatoLaboral })} />
        </CampoForm>
        <CampoForm label="CNPJ do sindicato das empresas">
          <CampoTexto
            value={form.sindicatoPatronalCnpj}
            aoMudar={sindicatoPatronalCnpj => mudar({ sindicatoPatronalCnpj })}
          />
        </CampoForm>
      </GradeDoFormulario>
      <BlocoDaJanela titulo="Vigência e registro">
        <GradeDoFormulario minimo="11rem">
          <CampoForm
            label="Começa em"
            required
            error={erros.vigenteDe || erros.encerra}
            hint={
              form.encerra && fimDaAnterior(form.encerra, form.vigenteDe) && 'A vigência anterior acaba na véspera.'
            }
          >
            <CampoData value={form.vigenteDe} onChange={vigenteDe => mudar({ vigenteDe })} />
          </CampoForm>
          <CampoForm label="Acaba em" error={erros.vigenteAte}>
            <CampoData value={form.vigenteAte} onChange={vigenteAte => mudar({ vigenteAte })} />
          </CampoForm>
          <CampoForm label="O piso vale até" hint="Se acaba antes da convenção.">
            <CampoData value={form.pisoValeAte} onChange={pisoValeAte => mudar({ pisoValeAte })} />
          </CampoForm>
          <CampoForm label="Mês da data-base">
            <Selecao
              ordenar={false}
              value={form.dataBaseMes}
              opcoes={MESES}
              aoEscolher={dataBaseMes => mudar({ dataBaseMes })}
            />
          </CampoForm>
          <CampoForm label="Registro">
            <Selecao
              ordenar={false}
              value={form.situacaoRegistro}
              opcoes={REGISTROS}
              aoEscolher={situacaoRegistro => mudar({ situacaoRegistro })}
            />
          </CampoForm>
          <CampoForm label="Número no Mediador" error={erros.registroMediador}>
            <CampoTexto value={form.registroMediador} aoMudar={registroMediador => mudar({ registroMediador })} />
          </CampoForm>
          <CampoForm label="Endereço onde está publicada" error={erros.fonteUrl} className="col-span-full">
            <CampoTexto
              type="url"
              placeholder="https://"
              value={form.fonteUrl}
              aoMudar={fonteUrl => mudar({ fonteUrl })}
            />
          </CampoForm>
        </GradeDoFormulario>
        {aoLado.length > 0 && (
          <NotaDoFormulario tom="atencao" className="mt-3">
            Nos mesmos dias já vale para as mesmas pessoas: {aoLado.map(({ nome }) => nome).join('; ')}. Entre duas, as
            contas não escolhem: se esta toma o lugar da outra, diga na outra em que dia acaba.
          </NotaDoFormulario>
        )}
        <LinhaDeMarcar
          checked={form.economicoPendente}
          onChange={economicoPendente => mudar({ economicoPendente })}
          detalhe="A convenção vale, mas o piso ainda é o do ano passado."
        >
          As cláusulas econômicas ainda não foram negociadas
        </LinhaDeMarcar>
      </BlocoDaJanela>
      <BlocoDaJanela titulo="Pisos" apoio="Um piso sem valor não se guarda.">
        <ListaRepetivel
          itens={form.pisos}
          mudar={pisos => mudar({ pisos })}
          novo={pisoVazio}
          rotuloDeAdicionar="Adicionar um piso"
          vazio="Nenhum piso."
          titulo={({ funcao }) => NOMES_DAS_FUNCOES[funcao as keyof typeof NOMES_DAS_FUNCOES] ?? funcao}
          minimo="11rem"
          campos={(piso, mudarPiso) => (
            <>
              <CampoForm label="Função">
                <Selecao value={piso.funcao} opcoes={NOMES_DAS_FUNCOES} aoEscolher={funcao => mudarPiso({ funcao })} />
              </CampoForm>
              <CampoForm label="Piso">
                <CampoDinheiro valueCents={piso.centavos} onChangeCents={centavos => mudarPiso({ centavos })} />
              </CampoForm>
              <CampoForm label="A partir de">
                <CampoData value={piso.aPartirDe} onChange={aPartirDe => mudarPiso({ aPartirDe })} />
              </CampoForm>
            </>
          )}
        />
        <TabelaDeFuncoes
          funcoes={form.tabelaDeFuncoes}
          mudar={tabelaDeFuncoes => mudar({ tabelaDeFuncoes })}
          porCorrigir={form.encerra ? form.tabelaDeFuncoes.filter(funcao => deAntes.has(funcao)).length : 0}
        />
      </BlocoDaJanela>
      <BlocoDaJanela titulo="Adicionais e benefícios">
        <GradeDoFormulario minimo="11rem">
          <CampoForm label="Reajuste (%)" error={erros.reajustePct}>
            <CampoTexto inputMode="decimal" value={form.reajustePct} aoMudar={reajustePct => mudar({ reajustePct })} />
          </CampoForm>
          <CampoForm label="Horas por mês no 12x36" hint="O divisor da hora." error={erros.divisorDo12x36}>
            <CampoTexto
              inputMode="decimal"
              value={form.divisorDo12x36}
              aoMudar={divisorDo12x36 => mudar({ divisorDo12x36 })}
            />
          </CampoForm>
          <CampoForm label="Feriado no 12x36">
            <Selecao
              vazio="Não trata"
              value={form.feriadoNo12x36}
              opcoes={FERIADOS}
              aoEscolher={feriadoNo12x36 => mudar({ feriadoNo12x36 })}
            />
          </CampoForm>
        </GradeDoFormulario>
        <LinhaDeMarcar
          checked={alimentacao !== null}
          onChange={tem => mudar({ alimentacao: tem ? { centavosPorDia: 0, descontoPct: '' } : null })}
        >
          Auxílio alimentação
        </LinhaDeMarcar>
        {alimentacao && (
          <GradeDoFormulario minimo="11rem">
            <CampoForm label="Por dia" error={erros.alimentacao}>
              <CampoDinheiro
                valueCents={alimentacao.centavosPorDia}
                onChangeCents={centavosPorDia => mudar({ alimentacao: { ...alimentacao, centavosPorDia } })}
              />
            </CampoForm>
            <CampoForm label="Desconto (%)" error={erros.descontoPct}>
              <CampoTexto
                inputMode="decimal"
                value={alimentacao.descontoPct}
                aoMudar={descontoPct => mudar({ alimentacao: { ...alimentacao, descontoPct } })}
              />
            </CampoForm>
          </GradeDoFormulario>
        )}
        <LinhaDeMarcar
          checked={noturno !== null}
          onChange={tem => mudar({ noturno: tem ? NOTURNO_DE_SEMPRE : null })}
          detalhe="Com a hora noturna de 52 minutos e 30 segundos."
        >
          Adicional noturno
        </LinhaDeMarcar>
        {noturno && (
          <GradeDoFormulario minimo="9rem">
            <CampoForm label="Percentual" error={erros.noturno}>
              <CampoTexto
                inputMode="decimal"
                value={noturno.percentual}
                aoMudar={percentual => mudar({ noturno: { ...noturno, percentual } })}
              />
            </CampoForm>
            <CampoForm label="Das" error={erros.horasDoNoturno}>
              <CampoHora value={noturno.inicio} onChange={inicio => mudar({ noturno: { ...noturno, inicio } })} />
            </CampoForm>
            <CampoForm label="Às">
              <CampoHora value={noturno.fim} onChange={fim => mudar({ noturno: { ...noturno, fim } })} />
            </CampoForm>
          </GradeDoFormulario>
        )}
        <CampoForm label="Observações" hint="Uma por linha." className="mt-3">
          <CaixaDeTexto
            value={form.observacoes.join('\n')}
            aoMudar={texto => mudar({ observacoes: texto.split('\n') })}
          />
        </CampoForm>
      </BlocoDaJanela>
      <BlocoDaJanela titulo="PDF">
        <div className="flex flex-wrap items-center gap-3 text-sm text-slate-700">
          {pdf ? pdf.name : form.id ? 'O que já está anexado fica.' : 'Nenhum.'}
          <Botao variante="escritorio" onClick={() => seletor.current?.click()}>
            {pdf ? 'Trocar o PDF' : 'Anexar um PDF'}
          </Botao>
          <SeletorDeArquivo
            ref={seletor}
            accept="application/pdf"
            aria-label="PDF da convenção"
            aoEscolher={([arquivo]) => setPdf(arquivo)}
          />
        </div>
      </BlocoDaJanela>
    </Janela>
  )
}
