import { useEffect, useState } from 'react'
import { useParams } from 'react-router'
import { dataHoraBr, diaBr } from '@/data/calendario/textos'
import { useAgora } from '@/data/calendario/useAgora'
import { CodigoQr } from '@/data/qr/CodigoQr'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { PaginaDoLink } from '@/data/ui/pagina/PaginaDoLink'
import { mensagemDoLink } from '@/sessao/erros/frases'
import { PassoDoRosto, type RostoLido } from '../convite/PassoDoRosto'
import { pedirPeloLink } from '../links/pedirPeloLink'
import { codigoDaCredencial, PASSO_DO_CODIGO_MS, textoDoQr } from './codigoDaCredencial'

const credencialDeTerceiro = pedirPeloLink<typeof import('./servidor/credencialDeTerceiro.funcao')>(
  'credencialDeTerceiro',
  ['orgId', 'credencialId', 'token'],
)

type Credencial = Awaited<ReturnType<typeof credencialDeTerceiro>>

/** O código deste momento e quantos segundos ele ainda vale. */
function useCodigo(segredo: string | null | undefined) {
  const agora = useAgora(1000)
  const [codigo, setCodigo] = useState<string | null>(null)
  const passo = Math.floor(agora / PASSO_DO_CODIGO_MS)
  useEffect(() => {
    let vale = true
    codigoDaCredencial(segredo, passo * PASSO_DO_CODIGO_MS).then(
      novo => vale && setCodigo(novo),
      () => vale && setCodigo(null),
    )
    return () => {
      vale = false
    }
  }, [segredo, passo])
  return { codigo, restam: Math.ceil(((passo + 1) * PASSO_DO_CODIGO_MS - agora) / 1000) }
}

export function CredencialDeTerceiroPage() {
  const { orgId = '', credencialId = '', token = '' } = useParams()
  const [credencial, setCredencial] = useState<Credencial | null>(null)
  const [lendo, setLendo] = useState(false)
  const [ocupado, setOcupado] = useState(false)
  const [recado, setRecado] = useState<{ certo: boolean; texto: string } | null>(null)
  const { codigo, restam } = useCodigo(credencial?.segredo)
  const link = { orgId, credencialId, token }
  useEffect(() => {
    credencialDeTerceiro({ orgId, credencialId, token, acao: 'abrir' }).then(setCredencial, falha =>
      setRecado({ certo: false, texto: mensagemDoLink(falha) }),
    )
  }, [orgId, credencialId, token])

  async function agir(fazer: () => Promise<string>, semMotivo?: string) {
    setOcupado(true)
    setRecado(null)
    try {
      setRecado({ certo: true, texto: await fazer() })
    } catch (falha) {
      setRecado({ certo: false, texto: mensagemDoLink(falha, semMotivo) })
    } finally {
      setOcupado(false)
      setLendo(false)
    }
  }
  const cadastrar = (rosto: RostoLido) =>
    agir(async () => {
      setCredencial(await credencialDeTerceiro({ ...link, acao: 'cadastrarRosto', rosto }))
      return 'Rosto cadastrado — a porta já pode reconhecer você.'
    })
  async function apagar() {
    const sim = await pedirConfirmacao({
      titulo: 'Apagar o seu rosto?',
      tom: 'perigo',
      mensagem:
        'O seu rosto é apagado do cadastro desta credencial. Você continua entrando pelo QR desta página, e pode cadastrar o rosto de novo quando quiser.',
      confirmar: 'Apagar o meu rosto',
      cancelar: 'Manter',
    })
    if (sim)
      await agir(async () => {
        const nova = await credencialDeTerceiro({ ...link, acao: 'apagarRosto' })
        setCredencial(nova)
        return `Rosto apagado em ${dataHoraBr(nova.apagadoEm)}. Guarde esta mensagem como comprovante.`
      }, 'Não deu para apagar agora — tente de novo.')
  }

  const aviso = recado && (
    <Aviso gravidade={recado.certo ? 'certo' : 'impede'} papel={recado.certo ? 'status' : 'alert'}>
      {recado.texto}
    </Aviso>
  )
  if (!credencial) return <PaginaDoLink titulo="Credencial">{aviso || <Esqueleto linhas={5} />}</PaginaDoLink>
  const { pessoaNome, funcao, empresaNome, eventoNome, localNome, eventoData, zonas, placa } = credencial
  const vale = credencial.status === 'autorizada'
  return (
    <PaginaDoLink
      marca={credencial.marca}
      titulo={pessoaNome}
      apoio={[funcao, empresaNome].filter(Boolean).join(' · ')}
    >
      <p className="text-sm text-slate-800">
        {[eventoNome, localNome, diaBr(eventoData)].filter(Boolean).join(' · ')}
        {zonas.length > 0 && <span className="block">Acesso: {zonas.join(', ')}</span>}
        {placa && <span className="block">Veículo: {placa}</span>}
      </p>
      {!vale && (
        <Aviso gravidade="impede">
          Esta credencial foi cancelada{credencial.motivoCancelamento && `: ${credencial.motivoCancelamento}`}.
        </Aviso>
      )}
      {vale && codigo && (
        <figure className="flex flex-col items-center gap-2">
          <CodigoQr texto={textoDoQr(credencialId, codigo)} rotulo="QR da credencial" tamanho={260} />
          <figcaption className="text-center">
            <span className="block text-3xl font-semibold tracking-widest text-slate-900 tabular-nums">{codigo}</span>
            <span className="text-sm text-slate-600 tabular-nums">
              muda em {restam} s — mostre esta tela na entrada
            </span>
          </figcaption>
        </figure>
      )}
      {aviso}
      {vale && lendo && (
        <PassoDoRosto
          cor={credencial.marca.cor}
          enviando={ocupado}
          aoLer={rosto => void cadastrar(rosto)}
          aoVoltar={() => setLendo(false)}
        />
      )}
      {vale && !lendo && (
        <Botao
          variante="secundario"
          disabled={ocupado}
          onClick={() => (credencial.temRosto ? void apagar() : setLendo(true))}
        >
          {credencial.temRosto ? 'Apagar o meu rosto' : 'Cadastrar o meu rosto para entrar sem o QR'}
        </Botao>
      )}
    </PaginaDoLink>
  )
}
