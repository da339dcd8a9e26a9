import { ninguemRespondeu } from '@nuvem/cliente/semResposta'
import { iguais } from '@nuvem/comum/consulta'
import { useEffect, useState } from 'react'
import { useParams } from 'react-router'
import { formatarCpf } from '@/data/texto/documento'
import { mascaraDeTelefone } from '@/data/texto/telefone'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CAMPO_INTEIRO, GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { PaginaDoLink } from '@/data/ui/pagina/PaginaDoLink'
import { mensagemDoLink } from '@/sessao/erros/frases'
import { CamposExtrasForm } from '../ajustes/CamposExtrasForm'
import { camposExigidos, camposExtrasPara } from '../ajustes/cadastroExigido'
import { pedirPeloLink } from '../links/pedirPeloLink'
import { VIGILANTE } from '../noite/textosDosLinks'
import { ROTULOS_DO_PIX } from '../prestadores/pixDoPrestador'
import { CADASTRO_EM_BRANCO, type CadastroPeloLink, errosDoCadastro } from './cadastroPeloLink'
import { PassoDoRosto, type RostoLido } from './PassoDoRosto'
import { textoDaPagina } from './textosDaPagina'

const cadastroDoPrestador = pedirPeloLink<typeof import('./servidor/cadastroDoPrestador.funcao')>(
  'cadastroDoPrestador',
  ['orgId', 'token'],
)

type Resposta = Awaited<ReturnType<typeof cadastroDoPrestador>>
type Perguntas = Extract<Resposta, { marca: unknown }>

interface Envio {
  ficha: CadastroPeloLink
  rosto: RostoLido
}

const OUTRA_FONTE = { nao: 'Não', sim_no_teto: 'Sim, já no teto', sim_em_parte: 'Sim, em parte', nao_sei: 'Não sei' }

export function CadastroPrestadorPage() {
  const { orgId = '', token = '' } = useParams()
  const [perguntas, setPerguntas] = useState<Perguntas | null>(null)
  const [form, setForm] = useState(CADASTRO_EM_BRANCO)
  const [passo, setPasso] = useState<'ficha' | 'rosto' | 'cadastrado' | 'em-analise'>('ficha')
  const [enviando, setEnviando] = useState(false)
  const [semResposta, setSemResposta] = useState<Envio | null>(null)
  const [erro, setErro] = useState('')
  useEffect(() => {
    cadastroDoPrestador({ orgId, token }).then(
      resposta => 'marca' in resposta && setPerguntas(resposta),
      falha => setErro(mensagemDoLink(falha)),
    )
  }, [orgId, token])

  if (!perguntas)
    return (
      <PaginaDoLink titulo="Cadastro para trabalhar em eventos">
        {erro ? <Aviso gravidade="impede">{erro}</Aviso> : <Esqueleto linhas={6} />}
      </PaginaDoLink>
    )
  const { marca, textos } = perguntas
  const texto = textoDaPagina(textos, { empresa: marca.nome, nome: form.nome.trim().split(' ')[0] ?? '' })

  async function enviar(envio: Envio) {
    setEnviando(true)
    setErro('')
    try {
      const resposta = await cadastroDoPrestador({ orgId, token, envio })
      if ('resultado' in resposta) setPasso(resposta.resultado)
    } catch (falha) {
      setErro(mensagemDoLink(falha))
      setSemResposta(ninguemRespondeu(falha) ? envio : null)
      setPasso('ficha')
    } finally {
      setEnviando(false)
    }
  }
  function seguir() {
    setErro('')
    // Com outro rosto seria outro pedido, e quem já ficou cadastrado era recusado.
    if (semResposta && iguais(semResposta.ficha, form)) void enviar(semResposta)
    else setPasso('rosto')
  }

  return (
    <PaginaDoLink marca={marca} titulo={texto('linkCadastroTitulo')}>
      {enviando && <Aviso gravidade="info">Enviando o seu cadastro…</Aviso>}
      {passo === 'ficha' && !enviando && (
        <>
          <p className="text-sm text-slate-700">{texto('linkCadastroAbertura')}</p>
          <Ficha
            form={form}
            mudar={mudanca => setForm(antes => ({ ...antes, ...mudanca }))}
            perguntas={perguntas}
            consentimento={texto('linkCadastroConsentimento')}
            recusa={erro}
            aoSeguir={seguir}
          />
        </>
      )}
      {passo === 'rosto' && (
        <PassoDoRosto
          cor={marca.cor}
          enviando={enviando}
          aoLer={rosto => void enviar({ ficha: form, rosto })}
          aoVoltar={() => setPasso('ficha')}
        />
      )}
      {passo === 'cadastrado' && (
        <Aviso gravidade="certo" papel="status">
          {texto('linkCadastroFim')}
        </Aviso>
      )}
      {passo === 'em-analise' && (
        <Aviso gravidade="info" papel="status">
          Recebemos o seu cadastro. A coordenação confere a sua foto e fala com você — não é preciso enviar de novo.
        </Aviso>
      )}
    </PaginaDoLink>
  )
}

interface PropsDaFicha {
  form: CadastroPeloLink
  mudar: (mudanca: Partial<CadastroPeloLink>) => void
  perguntas: Perguntas
  consentimento: string
  /** Por que o servidor não a aceitou. */
  recusa: string
  aoSeguir: () => void
}

function Ficha({ form, mudar, perguntas, consentimento, recusa, aoSeguir }: PropsDaFicha) {
  const config = {
    camposCadastro: perguntas.campos,
    camposObrigatorios: perguntas.obrigatorios,
    pedeDadosDoRecibo: perguntas.pedeDadosDoRecibo,
  }
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDoCadastro(form, config))
  const exige = new Set(camposExigidos(config, form.funcoes).map(({ id }) => id))
  const vigilante = form.funcoes.includes(VIGILANTE)
  return (
    <div className="flex flex-col gap-4">
      <GradeDoFormulario>
        <CampoForm label="Nome completo" required error={erros.nome} className={CAMPO_INTEIRO}>
          <CampoTexto autoComplete="name" maxLength={160} value={form.nome} aoMudar={nome => mudar({ nome })} />
        </CampoForm>
        <CampoForm label="CPF" required error={erros.cpf}>
          <CampoTexto inputMode="numeric" value={form.cpf} aoMudar={cpf => mudar({ cpf: formatarCpf(cpf) })} />
        </CampoForm>
        <CampoForm label="Telefone com DDD" required error={erros.telefone}>
          <CampoTexto
            type="tel"
            autoComplete="tel-national"
            value={form.telefone}
            aoMudar={telefone => mudar({ telefone: mascaraDeTelefone(telefone) })}
          />
        </CampoForm>
        <CampoForm label="Data de nascimento" required={exige.has('dataNascimento')} error={erros.dataNascimento}>
          <CampoData nascimento value={form.dataNascimento} aoMudar={dataNascimento => mudar({ dataNascimento })} />
        </CampoForm>
        <CampoForm label="E-mail" required={exige.has('email')} error={erros.email}>
          <CampoTexto type="email" maxLength={160} value={form.email} aoMudar={email => mudar({ email })} />
        </CampoForm>
        <CampoForm
          label="Endereço (rua, nº, bairro)"
          required={exige.has('endereco')}
          error={erros.endereco}
          className={CAMPO_INTEIRO}
        >
          <CampoTexto maxLength={240} value={form.endereco} aoMudar={endereco => mudar({ endereco })} />
        </CampoForm>
      </GradeDoFormulario>
      <GrupoForm label="Em que você trabalha" error={erros.funcoes}>
        <div className="flex flex-wrap gap-x-5">
          {perguntas.funcoes.map(funcao => (
            <LinhaDeMarcar
              key={funcao}
              checked={form.funcoes.includes(funcao)}
              aoMudar={faz =>
                mudar({ funcoes: faz ? [...form.funcoes, funcao] : form.funcoes.filter(f => f !== funcao) })
              }
            >
              {funcao}
            </LinhaDeMarcar>
          ))}
        </div>
      </GrupoForm>
      {vigilante && (
        <GradeDoFormulario>
          <CampoForm label="Número da CNV" required error={erros.cnvNumero}>
            <CampoTexto maxLength={40} value={form.cnvNumero} aoMudar={cnvNumero => mudar({ cnvNumero })} />
          </CampoForm>
          <CampoForm label="Validade da CNV" required error={erros.cnvValidade}>
            <CampoData value={form.cnvValidade} aoMudar={cnvValidade => mudar({ cnvValidade })} />
          </CampoForm>
          <CampoForm label="Vencimento da reciclagem" required error={erros.reciclagemValidade}>
            <CampoData value={form.reciclagemValidade} aoMudar={reciclagemValidade => mudar({ reciclagemValidade })} />
          </CampoForm>
        </GradeDoFormulario>
      )}
      <GradeDoFormulario>
        <CampoForm label="Tipo da chave PIX" required>
          <Selecao
            value={form.pixTipo}
            ordenar={false}
            opcoes={ROTULOS_DO_PIX}
            aoEscolher={pixTipo => mudar({ pixTipo })}
          />
        </CampoForm>
        <CampoForm label="Chave PIX" required error={erros.pixChave} hint="É nela que a sua diária é paga.">
          <CampoTexto maxLength={100} value={form.pixChave} aoMudar={pixChave => mudar({ pixChave })} />
        </CampoForm>
      </GradeDoFormulario>
      <CamposExtrasForm
        noCadastro
        cobrando={!!erros.extras}
        campos={camposExtrasPara(config, form.funcoes)}
        extras={form.extras}
        setExtras={mudarExtras => mudar({ extras: { ...mudarExtras(form.extras) } })}
      />
      {perguntas.pedeDadosDoRecibo && (
        <GradeDoFormulario>
          <CampoForm
            label="NIT (o mesmo do PIS)"
            error={erros.nit}
            hint="Para o recibo das diárias. Pode ficar em branco."
          >
            <CampoTexto inputMode="numeric" maxLength={14} value={form.nit} aoMudar={nit => mudar({ nit })} />
          </CampoForm>
          <CampoForm label="Você é MEI?">
            <Selecao
              value={form.ehMei}
              vazio="Prefiro não dizer"
              ordenar={false}
              opcoes={{ sim: 'Sim', nao: 'Não' }}
              aoEscolher={ehMei => mudar({ ehMei })}
            />
          </CampoForm>
          <CampoForm label="Já paga INSS em outro trabalho neste mês?" className={CAMPO_INTEIRO}>
            <Selecao
              value={form.outraFonte}
              vazio="Prefiro não dizer"
              ordenar={false}
              opcoes={OUTRA_FONTE}
              aoEscolher={outraFonte => mudar({ outraFonte })}
            />
          </CampoForm>
        </GradeDoFormulario>
      )}
      <GrupoForm label={<span className="sr-only">Aceite</span>} error={erros.aceite}>
        <LinhaDeMarcar checked={form.aceite} aoMudar={aceite => mudar({ aceite })}>
          {consentimento}
        </LinhaDeMarcar>
      </GrupoForm>
      {recusa && (
        <Aviso gravidade="impede" papel="alert">
          {recusa}
        </Aviso>
      )}
      <Botao className="min-h-12" onClick={() => !cobrarErros() && aoSeguir()}>
        Seguir para o rosto
      </Botao>
    </div>
  )
}
