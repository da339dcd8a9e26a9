/*
 * Lets a client read a contract's monthly measurement through a link and answer it, by attesting
 * or by reporting a divergence. One server function serves both reading and answering, told apart
 * by acao, and what it resolves to replaces the view on screen. The link's three path parameters
 * go with each call. Figures flow down to Medido, while Resposta sends the answer back up through
 * responder.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { useEffect, useState } from 'react'
import { useParams } from 'react-router'
import { dataHoraBrAs } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Valores } from '@/data/ui/pagina/Valores'
import { mensagemDoLink } from '@/sessao/erros/frases'
import { resumoDaCobertura } from '../coberturaDosPostos'
import { linhasDaMedicao } from '../linhasDaMedicao'
import { MAXIMO_DA_DIVERGENCIA, MINIMO_DA_DIVERGENCIA, mesDoAtesto } from './caminhoDoAtesto'

/**
 * The type comes from the server module, but a typeof import is erased at compile time, so this
 * line brings no server code into the page.
 */
const atestoMedicao = noServidor<typeof import('../servidor/atestoMedicao.funcao')>('atestoMedicao')

type Vista = Awaited<ReturnType<typeof atestoMedicao>>
type Responder = (acao: 'atestar' | 'divergir', divergencia?: string) => Promise<void>

export function AtestoMedicaoPage() {
  const { orgId = '', medicaoId = '', token = '' } = useParams()
  const [vista, setVista] = useState<Vista | null>(null)
  const [erro, setErro] = useState('')
  useEffect(() => {
    atestoMedicao({ orgId, medicaoId, token, acao: 'ler' }).then(setVista, falha => setErro(mensagemDoLink(falha)))
  }, [orgId, medicaoId, token])

  // Resolves even when the server refuses, because both rejections are handled inside; Resposta
  // relies on this to enable its buttons again.
  const responder: Responder = async (acao, divergencia) => {
    setErro('')
    const link = { orgId, medicaoId, token }
    // The answer carries the closing time of the view on screen, tying it to the figures the
    // reader saw. After a refusal the fresh read is awaited too, so the buttons stay disabled
    // until it settles. If that read also fails, the first error and the old view remain.
    await atestoMedicao({ ...link, acao, divergencia, fechadaEm: vista?.fechadaEm }).then(setVista, async falha => {
      setErro(mensagemDoLink(falha))
      // O que se recusou pode ser por os números já serem outros.
      await atestoMedicao({ ...link, acao: 'ler' }).then(setVista, () => null)
    })
  }

  // The key remounts Resposta when divergenciaEm changes, which drops the typed text and closes
  // the form once a divergence is recorded. While it stays the same, as after a refusal that
  // changed nothing, the text survives for another try.
  return (
    <main className="min-h-dvh bg-slate-50 p-4 sm:py-10">
      <div className="cartao mx-auto max-w-2xl space-y-5 p-5 text-sm sm:p-8">
        <header>
          {vista && <p className="font-medium text-slate-600">{vista.empresaNome}</p>}
          <h1 className="text-xl font-semibold text-slate-900">
            {vista ? `Medição de ${mesDoAtesto(vista.competencia)}` : 'Atesto da medição'}
          </h1>
          {vista && (
            <p className="text-slate-600">
              {vista.clienteNome} · contrato {vista.contratoNumero}
            </p>
          )}
        </header>
        {vista ? <Medido {...vista} /> : !erro && <Esqueleto linhas={6} />}
        {erro && (
          <Aviso gravidade="impede" papel="alert">
            {erro}
          </Aviso>
        )}
        {vista && <Resposta key={vista.divergenciaEm} vista={vista} responder={responder} />}
      </div>
    </main>
  )
}

const Medido = ({ cobertura, indicadores }: Vista) => (
  <>
    <p className="text-slate-700">{resumoDaCobertura(cobertura)}</p>
    <ul aria-label="Postos" className="divide-y divide-slate-100 border-y border-slate-100">
      {cobertura.postos.map(({ postoId, nome, explicacao, medidoCentavos }) => (
        <li key={postoId} className="flex justify-between gap-4 py-2.5">
          <div className="min-w-0">
            <p className="font-medium text-slate-900">{nome}</p>
            <p className="text-slate-600">{explicacao}</p>
          </div>
          <span className="whitespace-nowrap tabular-nums">{formatarCentavos(medidoCentavos)}</span>
        </li>
      ))}
    </ul>
    {indicadores.length > 0 && (
      <ul aria-label="Indicadores de qualidade" className="space-y-1 text-slate-600">
        {indicadores.map(({ id, nome, pontosObtidos, pontosMaximos }) => (
          <li key={id}>
            {nome}: {pontosObtidos} de {pontosMaximos} pontos de falha
          </li>
        ))}
      </ul>
    )}
    <Valores linhas={linhasDaMedicao(cobertura)} />
  </>
)

function Resposta({
  vista: { atestadoEm, divergencia, emApuracao },
  responder,
}: {
  vista: Vista
  responder: Responder
}) {
  // Null means the form is closed and an empty string means it is open with nothing typed, so the
  // test further down compares with null instead of checking truthiness.
  const [texto, setTexto] = useState<string | null>(null)
  const [enviando, setEnviando] = useState(false)
  const enviar: Responder = async (...resposta) => {
    setEnviando(true)
    await responder(...resposta)
    setEnviando(false)
  }
  // Attestation wins over an open form or an earlier divergence. This return has to come after the
  // hooks, which React needs called in the same order on each render.
  if (atestadoEm)
    return (
      <Aviso gravidade="certo" papel="status">
        Medição atestada em {dataHoraBrAs(atestadoEm)}. Obrigado.
      </Aviso>
    )
  // The minimum counts trimmed text, so ten spaces plus "posto" count as 5 and keep the button
  // disabled, while maxLength limits the raw text.
  if (texto !== null)
    return (
      <div className="space-y-3">
        <CampoForm label="O que não confere?" hint="Diga o posto e os dias, se souber.">
          <CaixaDeTexto autoFocus value={texto} maxLength={MAXIMO_DA_DIVERGENCIA} aoMudar={setTexto} />
        </CampoForm>
        <div className="flex flex-wrap justify-end gap-2">
          <Botao variante="secundario" disabled={enviando} onClick={() => setTexto(null)}>
            Voltar
          </Botao>
          <Botao
            disabled={enviando || texto.trim().length < MINIMO_DA_DIVERGENCIA}
            onClick={() => enviar('divergir', texto)}
          >
            Enviar a divergência
          </Botao>
        </div>
      </div>
    )
  // During apuração attesting is disabled, but a divergence can still be sent.
  return (
    <div className="space-y-3">
      {divergencia && <Aviso papel="status">Divergência enviada: {divergencia}</Aviso>}
      {emApuracao && (
        <Aviso gravidade="info">
          Esta medição ainda está em apuração e os valores podem mudar. O atesto abre, neste mesmo link, quando ela for
          fechada.
        </Aviso>
      )}
      <div className="flex flex-wrap justify-end gap-2">
        <Botao variante="secundario" disabled={enviando} onClick={() => setTexto('')}>
          Apontar divergência
        </Botao>
        <Botao disabled={enviando || emApuracao} onClick={() => enviar('atestar')}>
          Atestar a medição
        </Botao>
      </div>
    </div>
  )
}
