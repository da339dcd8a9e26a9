import { iguais } from '@nuvem/comum/consulta'
import { useEffect, useState } from 'react'
import { useParams } from 'react-router'
import type { TipoDePix } from '@/cadastro/prestador'
import { primeiroNome } from '@/data/texto/basico'
import { cpfValido, formatarCpf } from '@/data/texto/documento'
import { mascaraDeTelefone } from '@/data/texto/telefone'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { PaginaDoLink } from '@/data/ui/pagina/PaginaDoLink'
import { mensagemDoLink } from '@/sessao/erros/frases'
import { camposExtrasPara } from '../ajustes/cadastroExigido'
import { pedirPeloLink } from '../links/pedirPeloLink'
import { CamposQueFaltam, type RespostasDaPagina, TODOS_OS_CAMPOS } from './CamposQueFaltam'
import { PassoDoRosto, type RostoLido } from './PassoDoRosto'
import { textoDaPagina } from './textosDaPagina'

const atualizacaoDoPrestador = pedirPeloLink<typeof import('./servidor/atualizacaoDoPrestador.funcao')>(
  'atualizacaoDoPrestador',
  ['orgId', 'token'],
)

type Resposta = Awaited<ReturnType<typeof atualizacaoDoPrestador>>
type Pagina = Extract<Resposta, { acao: 'abrir' }>
type Ficha = Extract<Resposta, { acao: 'entrar' }>

const PIX: Readonly<Record<TipoDePix, string>> = {
  cpf: 'CPF',
  celular: 'Celular',
  email: 'E-mail',
  aleatoria: 'Aleatória',
}

export function AtualizarCadastroPage() {
  const { orgId = '', token = '' } = useParams()
  const [pagina, setPagina] = useState<Pagina | null>(null)
  const [ficha, setFicha] = useState<Ficha | null>(null)
  const [cpf, setCpf] = useState('')
  const [lendo, setLendo] = useState(false)
  const [conferindo, setConferindo] = useState(false)
  const [erro, setErro] = useState('')
  useEffect(() => {
    atualizacaoDoPrestador({ orgId, token, pedido: { acao: 'abrir' } }).then(
      resposta => resposta.acao === 'abrir' && setPagina(resposta),
      falha => setErro(mensagemDoLink(falha)),
    )
  }, [orgId, token])

  async function entrar(rosto: RostoLido) {
    setConferindo(true)
    try {
      const resposta = await atualizacaoDoPrestador({ orgId, token, pedido: { acao: 'entrar', cpf, rosto } })
      if (resposta.acao === 'entrar') setFicha(resposta)
    } catch (falha) {
      setErro(mensagemDoLink(falha))
    } finally {
      setConferindo(false)
      setLendo(false)
    }
  }

  if (!pagina)
    return (
      <PaginaDoLink titulo="Atualize o seu cadastro">
        {erro ? <Aviso gravidade="impede">{erro}</Aviso> : <Esqueleto linhas={4} />}
      </PaginaDoLink>
    )
  const texto = textoDaPagina(pagina.textos, { empresa: pagina.marca.nome, nome: primeiroNome(ficha?.nome ?? '') })
  return (
    <PaginaDoLink marca={pagina.marca} titulo={texto('linkAtualizacaoTitulo')}>
      {!ficha && !lendo && (
        <form
          className="flex flex-col gap-4"
          onSubmit={evento => {
            evento.preventDefault()
            const vale = cpfValido(cpf)
            setErro(vale ? '' : 'Confira o CPF — os números não fecham.')
            setLendo(vale)
          }}
        >
          <p className="text-sm text-slate-700">{texto('linkAtualizacaoAbertura')}</p>
          <CampoForm label="Seu CPF" required>
            <CampoTexto inputMode="numeric" value={cpf} aoMudar={novo => setCpf(formatarCpf(novo))} />
          </CampoForm>
          {erro && (
            <Aviso gravidade="impede" papel="alert">
              {erro}
            </Aviso>
          )}
          <Botao type="submit" className="min-h-12">
            Confirmar o meu rosto
          </Botao>
        </form>
      )}
      {!ficha && lendo && (
        <>
          {conferindo && <Aviso gravidade="info">Conferindo o seu rosto…</Aviso>}
          <PassoDoRosto
            cor={pagina.marca.cor}
            enviando={conferindo}
            aoLer={rosto => void entrar(rosto)}
            aoVoltar={() => setLendo(false)}
          />
        </>
      )}
      {ficha && (
        <Correcoes
          ficha={ficha}
          pagina={pagina}
          fim={texto('linkAtualizacaoFim')}
          salvar={async dados => {
            const resposta = await atualizacaoDoPrestador({
              orgId,
              token,
              pedido: { acao: 'salvar', passe: ficha.passe, ...dados },
            })
            if (resposta.acao !== 'salvar') return false
            const { esperaDecisao, acao: _, ...nova } = resposta
            setFicha({ ...ficha, ...nova })
            return esperaDecisao
          }}
        />
      )}
    </PaginaDoLink>
  )
}

/** O que se digitou, e não a ficha inteira: o que o escritório corrigiu depois de a página abrir fica. */
interface Dados extends RespostasDaPagina {
  telefone: string
  pix: { tipo: TipoDePix; chave: string; titular: string } | null
}

const soOQueMudou = <Respostas extends object>(agora: Respostas, antes: object): Respostas =>
  Object.fromEntries(
    Object.entries(agora).filter(([campo, valor]) => !iguais(valor, (antes as Record<string, unknown>)[campo])),
  ) as Respostas

interface PropsDasCorrecoes {
  ficha: Ficha
  pagina: Pagina
  fim: string
  /** Responde se algo ficou à espera de decisão. */
  salvar: (dados: Dados) => Promise<boolean>
}

function Correcoes({ ficha, pagina, fim, salvar }: PropsDasCorrecoes) {
  const [dados, setDados] = useState<Dados>({ digitados: {}, extras: {}, telefone: '', pix: null })
  const [salvando, setSalvando] = useState(false)
  const [recado, setRecado] = useState<{ certo: boolean; texto: string } | null>(null)
  const { pix } = dados
  const faltaId = Object.fromEntries(ficha.faltam.map(({ id }) => [id, true]))
  const campos = camposExtrasPara({ camposCadastro: pagina.campos }, ficha.funcoes)

  async function enviar() {
    setSalvando(true)
    setRecado(null)
    try {
      const espera = await salvar({
        ...dados,
        digitados: soOQueMudou(dados.digitados, ficha.digitados),
        extras: soOQueMudou(dados.extras, ficha.extras),
      })
      setDados(antes => ({
        digitados: soOQueMudou(antes.digitados, dados.digitados),
        extras: soOQueMudou(antes.extras, dados.extras),
        telefone: '',
        pix: null,
      }))
      const depois = espera ? ' A troca da chave PIX ou do telefone vale depois que a coordenação conferir.' : ''
      setRecado({ certo: true, texto: fim + depois })
    } catch (falha) {
      setRecado({ certo: false, texto: mensagemDoLink(falha) })
    } finally {
      setSalvando(false)
    }
  }

  return (
    <div className="flex flex-col gap-4">
      <p className="font-medium text-slate-900">{ficha.nome}</p>
      {ficha.pedidoPendente && (
        <Aviso gravidade="info">
          Você já pediu uma troca de chave PIX ou de telefone: ela espera a conferência da coordenação.
        </Aviso>
      )}
      <CamposQueFaltam
        itens={TODOS_OS_CAMPOS.filter(
          ({ id }) => !['cnv', 'reciclagem'].includes(id) || faltaId[id] || ficha.digitados.cnvNumero,
        )}
        campos={campos}
        respostas={{
          digitados: { ...ficha.digitados, ...dados.digitados },
          extras: { ...ficha.extras, ...dados.extras },
        }}
        faltaId={faltaId}
        aoMudar={mudar => setDados(antes => ({ ...antes, ...mudar(antes) }))}
      />
      <CampoForm label="Telefone novo" hint={ficha.telefone && `Hoje: ${ficha.telefone}`}>
        <CampoTexto
          type="tel"
          value={dados.telefone}
          aoMudar={telefone => setDados({ ...dados, telefone: mascaraDeTelefone(telefone) })}
        />
      </CampoForm>
      <LinhaDeMarcar
        checked={!!pix}
        aoMudar={troca => setDados({ ...dados, pix: troca ? { tipo: 'cpf', chave: '', titular: '' } : null })}
        detalhe={ficha.pix ? `Hoje: ${ficha.pix}` : 'Você ainda não tem chave cadastrada.'}
      >
        Trocar a chave PIX
      </LinhaDeMarcar>
      {pix && (
        <GradeDoFormulario>
          <CampoForm label="Tipo da chave">
            <Selecao
              value={pix.tipo}
              ordenar={false}
              opcoes={PIX}
              aoEscolher={tipo => setDados({ ...dados, pix: { ...pix, tipo } })}
            />
          </CampoForm>
          {pix.tipo !== 'cpf' && (
            <CampoForm label="Chave PIX nova">
              <CampoTexto
                maxLength={100}
                value={pix.chave}
                aoMudar={chave => setDados({ ...dados, pix: { ...pix, chave } })}
              />
            </CampoForm>
          )}
        </GradeDoFormulario>
      )}
      {recado && (
        <Aviso gravidade={recado.certo ? 'certo' : 'impede'} papel={recado.certo ? 'status' : 'alert'}>
          {recado.texto}
        </Aviso>
      )}
      <Botao className="min-h-12" disabled={salvando} onClick={() => void enviar()}>
        {salvando ? 'Salvando…' : 'Salvar'}
      </Botao>
    </div>
  )
}
