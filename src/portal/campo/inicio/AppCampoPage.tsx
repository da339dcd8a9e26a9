/*
 * Shows the field app's home to those who use it on this device, and a notice to the others. The
 * home stacks independent blocks, and each one decides from its own hook or from the person's list
 * of items whether it has anything to show. That list governs both the day's banners and the
 * service links, so someone without an item sees neither its banner nor its link.
 */
import { MapPin, MapPinOff, Palette, Smartphone } from 'lucide-react'
import { useState } from 'react'
import { Link } from 'react-router'
import { fichaDe } from '@/campo/visitar/direitos'
import { diaNoFuso } from '@/data/calendario/fuso'
import { useAgora } from '@/data/calendario/useAgora'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Botao, BotaoDeLink } from '@/data/ui/pagina/Botao'
import { ContagemNoBotao } from '@/data/ui/pagina/ContagemNoBotao'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { useAuth } from '@/sessao/contexto'
import { useUsaAppDeCampo } from '@/shell/casca/appDeCampo'
import { useContadoresDoCabecalho } from '@/shell/casca/useContadoresDoCabecalho'
import { caminhoFora } from '@/shell/inicio/salas'
import { linkDoApk } from '@/shell/linkDoApk'
import { useItensDoCampo } from '../itensDoCampo'
import { useEmServico } from '../posicao/useEmServico'
import { useTemaDoCampo } from '../tema/useTemaDoCampo'
import { useVersaoDoAplicativo } from '../useVersaoDoAplicativo'
import { EscoltaDoDia, RotaDoDia } from './AvisosDoDia'
import { TrocarAparencia } from './TrocarAparencia'
import { TurnoDeHoje } from './TurnoDeHoje'

/** O início do aplicativo de campo: o que pede a pessoa hoje, e tudo o que ela faz por ele. */
export function AppCampoPage() {
  const { uid, ator } = useAuth()
  const usaAqui = useUsaAppDeCampo()
  // Without a session there is nothing to draw. Inicio is a separate component so that its hooks
  // run only once uid and ator are known to exist.
  if (!uid || !ator) return null
  // The ficha may come out empty; Inicio then leaves out today's shift.
  if (usaAqui) return <Inicio uid={uid} ficha={fichaDe(ator)} />
  return (
    <Pagina>
      <TituloDaPagina />
      <Vazio
        icone={<Smartphone />}
        titulo="O App de Campo é do celular"
        dica="Entre neste mesmo endereço pelo celular. Para usá-lo também no computador, peça a um administrador que o libere no seu acesso."
      />
    </Pagina>
  )
}

function Inicio({ uid, ficha }: { uid: string; ficha: string }) {
  const agora = useAgora()
  // Comes from the same instant that TurnoDeHoje receives, so the banners and the shift are worked
  // out from one reading of the clock.
  const hoje = diaNoFuso(agora)
  const itens = useItensDoCampo()
  // Keeps a block from being mounted, and so from running its hooks, when the person does not have
  // that item. For ponto-celular it only tells the shift card whether to offer clocking in.
  const tem = (chave: string) => itens.some(({ key }) => key === chave)
  return (
    <Pagina>
      <div className="mx-auto flex w-full max-w-2xl flex-col gap-4">
        <VersaoNova />
        {tem('minha-escolta') && <EscoltaDoDia uid={uid} hoje={hoje} />}
        {tem('minha-rota') && <RotaDoDia hoje={hoje} />}
        {ficha && <TurnoDeHoje ficha={ficha} agora={agora} batePonto={tem('ponto-celular')} />}
        <Servicos />
        <QuemVeAPosicao />
        <AparenciaDaqui />
      </div>
    </Pagina>
  )
}

function VersaoNova() {
  const { atrasado, publicada } = useVersaoDoAplicativo()
  // Both are needed: publicada supplies the link and the version name shown below.
  if (!atrasado || !publicada) return null
  return (
    <Aviso
      papel="status"
      acoes={<BotaoDeLink href={linkDoApk('tarvo-campo.apk', publicada)}>Baixar a versão nova</BotaoDeLink>}
    >
      Há uma versão nova do aplicativo: {publicada.versionName}. Ela se instala por cima desta.
    </Aviso>
  )
}

function Servicos() {
  // contagem has to be rendered along with the list, while contadores is read by item key; a key
  // without a count shows as 0.
  const { contadores, contagem } = useContadoresDoCabecalho()
  // The "campo" item leads to this very page, so it is left out of the links.
  const itens = useItensDoCampo().filter(({ key }) => key !== 'campo')
  return (
    <nav aria-label="O que fazer">
      {contagem}
      <ul className="grid grid-cols-2 gap-2 sm:grid-cols-3">
        {itens.map(({ key, nome, Icone }) => (
          <li key={key}>
            <Link
              to={caminhoFora(key) ?? `/app/${key}`}
              className="cartao flex h-full min-h-16 items-center gap-2.5 p-3 font-medium text-slate-900"
            >
              <span className="relative rounded-md bg-marca-50 p-2 text-marca-700">
                <Icone aria-hidden size={20} />
                <ContagemNoBotao quantos={contadores[key] ?? 0} />
              </span>
              <span className="min-w-0 flex-1 leading-5 text-balance">{nome}</span>
            </Link>
          </li>
        ))}
      </ul>
    </nav>
  )
}

function QuemVeAPosicao() {
  const servico = useEmServico()
  // There are three answers. Undefined means not known yet, and nothing is said rather than
  // something wrong; another empty value means out of service; a text names the service and
  // completes the sentence "enquanto dura".
  if (servico === undefined) return null
  const Icone = servico ? MapPin : MapPinOff
  return (
    <p className="flex items-start gap-2 text-sm text-slate-600">
      <Icone aria-hidden size={16} className="mt-0.5 shrink-0" />
      {servico
        ? `A central vê onde você está enquanto dura ${servico}.`
        : 'Fora do serviço, a central não acompanha onde você está; só sabe quando pergunta ao celular.'}
    </p>
  )
}

function AparenciaDaqui() {
  const { aparencia, modelo, escolher } = useTemaDoCampo()
  // The dialog is mounted only while this is true, so any state it holds starts afresh at each
  // opening.
  const [trocando, setTrocando] = useState(false)
  // Stays below the hooks, which must run in the same order on every render even when the company
  // does not allow switching.
  if (!aparencia.pessoaPodeTrocar) return null
  return (
    <>
      <Botao
        variante="fantasma"
        className="self-start"
        icone={<Palette aria-hidden size={16} />}
        onClick={() => setTrocando(true)}
      >
        Trocar as cores do aplicativo
      </Botao>
      {trocando && (
        <TrocarAparencia
          aparencia={aparencia}
          escolhido={modelo.id}
          aoEscolher={escolher}
          aoFechar={() => setTrocando(false)}
        />
      )}
    </>
  )
}
