/*
 * Leads a person to the request they want to make and lists the ones already made. TelaPedir goes
 * by the id in the route: none gives the lists, the lost phone one gives PerdiMeuCelular, and
 * another is looked up as a subject by UmAssunto. Rows open nothing themselves; they call ir with
 * a path, and the screen follows from the new route.
 */
import {
  CircleHelp,
  Clock,
  CreditCard,
  FileText,
  type LucideIcon,
  PackageCheck,
  PackageX,
  Shirt,
  Smartphone,
  Wallet,
} from 'lucide-react'
import { useState } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { buscarEOrdenar } from '@/data/ui/listas/busca'
import { CabecalhoDaTela } from '../moldura/blocos/cabecalhos'
import { EstadoDaParte, VazioDoPortal } from '../moldura/blocos/estados'
import { BotaoDoPortal, GrupoDeLinhas, SecaoDoPortal, SeloDoPortal, type TomDoPortal } from '../moldura/blocos/kit'
import { CampoDeBusca, FiltroDeOpcoes, LinhaDaLista } from '../moldura/blocos/listas'
import { usePortal } from '../moldura/contexto'
import { instanteEmPalavras } from '../moldura/datasEmPalavras'
import { usePortalMeu } from '../moldura/usePortalMeu'
import { estaAberto } from './andamento'
import type { AssuntoDoPortal } from './assuntos'
import { FormularioDoPedido } from './FormularioDoPedido'
import { ESTADOS_NO_PORTAL } from './fila'
import { PerdiMeuCelular } from './PerdiMeuCelular'
import type { PedidoNaLista, PedidosNoPortal } from './servidor/pedidos'
import type { EstadoDoPedidoDoPortal, TipoDePedidoDoPortal } from './tipos'

/**
 * Typing the record over the whole union makes the compiler demand an icon for a newly added kind,
 * so lookups by tipo need no fallback.
 */
const ICONES: Readonly<Record<TipoDePedidoDoPortal, LucideIcon>> = {
  duvida: CircleHelp,
  pagamento: Wallet,
  ponto_esquecido: Clock,
  vale_cartao: CreditCard,
  documento: FileText,
  uniforme_troca: Shirt,
  material_perda: PackageX,
  perda_do_celular: Smartphone,
  conferencia_material: PackageCheck,
}

/**
 * Three states stand out from the neutral tone: devolvido, which waits for the person, and the
 * outcomes resolvido and recusado. TelaDosPedidos uses the same table, so a badge looks alike in
 * the list and on the request.
 */
export const TOM_DO_ESTADO: Readonly<Record<EstadoDoPedidoDoPortal, TomDoPortal>> = {
  enviado: 'neutro',
  recebido: 'neutro',
  em_analise: 'neutro',
  devolvido: 'atencao',
  resolvido: 'certo',
  recusado: 'grave',
  cancelado: 'neutro',
}

/**
 * The search field appears from 7 subjects on.
 */
const MUITOS = 6

function SeusPedidos({ lista, haMais }: Pick<PedidosNoPortal, 'lista' | 'haMais'>) {
  const { hoje, ir } = usePortal()
  // The counts cover only the requests received, not the older ones that haMais announces.
  const abertos = lista.filter(({ estado }) => estaAberto(estado))
  // The starting view is chosen once per mount: the open requests if there are any, otherwise all
  // of them. Later changes to lista do not move it, so the open view can become empty and has its
  // own text for that.
  const [vista, setVista] = useState<'abertos' | 'todos'>(abertos.length ? 'abertos' : 'todos')
  // With 5 requests of which 2 are open, the filter shows 2 and 5. With all 5 open it is left out,
  // since both views would be the same.
  const mostrados = vista === 'abertos' ? abertos : lista
  const linha = ({ id, tipo, titulo, resumo, criadoEm, estado }: PedidoNaLista) => {
    const Icone = ICONES[tipo]
    return (
      <LinhaDaLista
        key={id}
        icone={<Icone />}
        titulo={titulo}
        apoio={[resumo, instanteEmPalavras(criadoEm, hoje)].filter(Boolean).join(' · ')}
        aoLado={<SeloDoPortal tom={TOM_DO_ESTADO[estado]}>{ESTADOS_NO_PORTAL[estado]}</SeloDoPortal>}
        forte={estado === 'devolvido'}
        aoClicar={() => ir(`pedidos/${encodeURIComponent(id)}`)}
      />
    )
  }
  return (
    <SecaoDoPortal titulo="Seus pedidos" contagem={abertos.length}>
      {abertos.length < lista.length && (
        <FiltroDeOpcoes
          rotulo="Mostrar"
          valor={vista}
          mudar={setVista}
          opcoes={[
            { id: 'abertos', nome: 'Em andamento', n: abertos.length },
            { id: 'todos', nome: 'Todos', n: lista.length },
          ]}
        />
      )}
      {mostrados.length ? <GrupoDeLinhas>{mostrados.map(linha)}</GrupoDeLinhas> : <p>Nenhum pedido em andamento.</p>}
      {haMais && <p className="text-sm text-slate-600">Há pedidos mais antigos. Para ver, fale com o RH.</p>}
    </SecaoDoPortal>
  )
}

function NovoPedido({ abertos, comTitulo }: { abertos: readonly AssuntoDoPortal[]; comTitulo: boolean }) {
  const { ir } = usePortal()
  const [busca, setBusca] = useState('')
  if (!abertos.length)
    return (
      <VazioDoPortal
        titulo="Nenhum pedido aberto por aqui"
        texto="Para falar com a empresa, veja a Ajuda."
        acao={<BotaoDoPortal aoClicar={() => ir('ajuda')}>Abrir a Ajuda</BotaoDoPortal>}
      />
    )
  // Without a search the lost phone subject is left out because the Segurança section has its own
  // row for it. A search hides that section, so the subject then stays among the candidates and
  // can be found. Spaces alone count as no search.
  const achados = busca.trim()
    ? buscarEOrdenar(abertos, busca, ({ titulo }) => titulo, {
        // Description and keywords are searched too, so a word missing from the title can still
        // find the subject.
        extraDe: ({ descricao, palavras }) => [descricao, ...palavras].join(' '),
        manterOrdemSemBusca: true,
      })
    : abertos.filter(({ tipo }) => tipo !== 'perda_do_celular')
  return (
    <>
      <SecaoDoPortal titulo={comTitulo ? 'Novo pedido' : undefined}>
        {abertos.length > MUITOS && <CampoDeBusca valor={busca} mudar={setBusca} rotulo="O que você precisa?" />}
        {achados.length ? (
          <GrupoDeLinhas rotulo="O que dá para pedir">
            {achados.map(({ tipo, titulo, descricao }) => {
              const Icone = ICONES[tipo]
              return (
                <LinhaDaLista
                  key={tipo}
                  icone={<Icone />}
                  titulo={titulo}
                  apoio={descricao}
                  aoClicar={() => ir(`pedir/${tipo}`)}
                />
              )
            })}
          </GrupoDeLinhas>
        ) : (
          <VazioDoPortal titulo="Não achei esse assunto" texto="Apague a busca e escolha “Outra dúvida”." />
        )}
      </SecaoDoPortal>
      {!busca.trim() && (
        <SecaoDoPortal titulo="Segurança">
          <GrupoDeLinhas>
            <LinhaDaLista
              icone={<Smartphone />}
              titulo="Perdi meu celular: bloquear o portal"
              apoio="Ninguém entra mais, nem você, até o RH liberar."
              aoClicar={() => ir('pedir/perda_do_celular')}
            />
          </GrupoDeLinhas>
        </SecaoDoPortal>
      )}
    </>
  )
}

/**
 * A tipo from the route gets a form only if it is in abertos; otherwise the person is pointed to
 * the Ajuda once the data is there. The key joins tipo and consulta, so a new query starts a fresh
 * form instead of keeping the earlier answers.
 */
function UmAssunto({ tipo }: { tipo: string }) {
  const { consulta, ir } = usePortal()
  const estado = usePortalMeu('pedidos')
  const assunto = estado.dados?.abertos.find(um => um.tipo === tipo)
  if (assunto) return <FormularioDoPedido key={`${tipo}?${consulta}`} assunto={assunto} />
  return (
    <>
      <CabecalhoDaTela titulo="Pedir" voltarPara="pedir" />
      <EstadoDaParte estado={estado} oQue="o pedido">
        {() => (
          <VazioDoPortal
            titulo="Este pedido não está aberto por aqui"
            texto="A sua empresa recebe este assunto de outro jeito. Veja na Ajuda com quem falar."
            acao={<BotaoDoPortal aoClicar={() => ir('ajuda')}>Abrir a Ajuda</BotaoDoPortal>}
          />
        )}
      </EstadoDaParte>
    </>
  )
}

export function TelaPedir() {
  const { tela, id } = usePortal()
  const estado = usePortalMeu('pedidos')
  // Tested before the general id case, so blocking neither waits for the subjects to load nor
  // depends on this one being among them. The hooks stay above the returns because React needs
  // them called in the same order on every render.
  if (id === 'perda_do_celular') return <PerdiMeuCelular />
  if (id) return <UmAssunto tipo={id} />
  return (
    <>
      <CabecalhoDaTela titulo="Pedir" apoio="Escolha o assunto. Você acompanha a resposta por aqui." />
      <EstadoDaParte estado={estado} oQue="os pedidos" linhas={6}>
        {({ abertos, lista, haMais }) => (
          <div
            className={juntarClasses(
              'flex flex-col gap-6',
              lista.length ? 'lg:grid lg:grid-cols-2 lg:items-start' : 'max-w-2xl',
            )}
          >
            {lista.length > 0 && <SeusPedidos lista={lista} haMais={haMais} />}
            {/* No telefone, quem toca em "Pedir" vê primeiro o que pode pedir; em "Meus pedidos", os que já fez. */}
            <div className={juntarClasses('flex min-w-0 flex-col gap-6', tela === 'pedir' && 'max-lg:order-first')}>
              <NovoPedido abertos={abertos} comTitulo={lista.length > 0} />
            </div>
          </div>
        )}
      </EstadoDaParte>
    </>
  )
}
