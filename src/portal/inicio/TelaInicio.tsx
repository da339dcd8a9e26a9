/*
 * Puts together the home screen of the portal. TelaInicio loads the summary and hands it to
 * Inicio, which spreads it over small sections for tasks, next shift, payment, matters with the
 * company and shortcuts. Documents and open request types come from hooks of their own, apart from
 * the summary. That separation lets InicioSemResumo still offer the documents when the summary
 * fails.
 */
import { CalendarDays, Clock, FileText, type LucideIcon, MessageCircle, Package } from 'lucide-react'
import type { ReactNode } from 'react'
import { comInicialMaiuscula, juntarClasses } from '@/data/texto/basico'
import type { DiaDaEscala } from '@/escalas/valendo/diasDaEscala'
import { itensDosDocumentos } from '../documentos/itensDosDocumentos'
import { useDocumentosComReserva } from '../documentos/useDocumentosComReserva'
import { rotuloDoDia } from '../escala/rotuloDoDia'
import { EsqueletoDoPortal, EstadoDaParte, FalhaComNovaTentativa } from '../moldura/blocos/estados'
import {
  AvisoDoPortal,
  BotaoDoPortal,
  CartaoDoPortal,
  GrupoDeLinhas,
  SecaoDoPortal,
  SeloDoPortal,
} from '../moldura/blocos/kit'
import { BlocoDaData, LinhaDaLista } from '../moldura/blocos/listas'
import { usePortal } from '../moldura/contexto'
import { diaEmPalavras, diaPorExtenso, nomeDoMes, semanaCurta } from '../moldura/datasEmPalavras'
import type { ItemPublicado } from '../moldura/itemPublicado'
import { usePortalMeu } from '../moldura/usePortalMeu'
import { useTiposAbertos } from '../pedidos/useTiposAbertos'
import { mesDoPagamento } from './mesDoPagamento'
import { OSeuMes, ProximoPagamento } from './OSeuMes'
import { ParaVoceFazer } from './ParaVoceFazer'
import type { ResumoDoPortal } from './servidor/resumo'

/**
 * With no props at all, as in InicioSemResumo, the greeting is reduced to 'Olá' and today's date.
 */
function Saudacao({ nome = '', apoio = '', situacao }: { nome?: string; apoio?: string; situacao?: string | null }) {
  const { hoje } = usePortal()
  // tabIndex -1 lets code move the focus to the title without making it a stop for the Tab key.
  return (
    <header>
      <h1 data-titulo-da-tela tabIndex={-1} className="text-2xl font-semibold text-slate-900 outline-none">
        {nome ? `Olá, ${nome}` : 'Olá'}
      </h1>
      <p className="text-slate-600">
        {[comInicialMaiuscula(diaPorExtenso(hoje, hoje)), apoio].filter(Boolean).join(' · ')}
      </p>
      {situacao && <p className="font-semibold text-slate-900">{situacao}</p>}
    </header>
  )
}

function ProximoTurno({ turno, ativa }: { turno: DiaDaEscala | null; ativa: boolean }) {
  const { hoje, ir } = usePortal()
  // Having no shift matters only to someone active, who is told to ask the supervision. For
  // anybody else the section disappears.
  if (!turno)
    return ativa ? (
      <SecaoDoPortal titulo="Próximo turno">
        <CartaoDoPortal className="p-4">Nenhum turno marcado. Fale com a sua supervisão.</CartaoDoPortal>
      </SecaoDoPortal>
    ) : null
  const { dia, posto, etiqueta, endereco } = turno
  // The title comes from rotuloDoDia, such as '19:00 às 07:00'. Its second line is not used: this
  // one opens with the day in words, so it leaves out the note about ending the next day and the
  // holiday's name. The texts are spans because a button can't contain paragraphs.
  return (
    <SecaoDoPortal titulo="Próximo turno">
      <button
        type="button"
        onClick={() => ir('escala')}
        className="cartao flex w-full items-center gap-3 rounded-xl p-4 text-left hover:bg-slate-50"
      >
        <BlocoDaData numero={Number(dia.slice(8))} texto={semanaCurta(dia)} />
        <span className="flex min-w-0 flex-col">
          <span className="text-lg font-semibold text-slate-900 tabular-nums">{rotuloDoDia(turno).titulo}</span>
          <span className="text-sm text-slate-600">
            {[comInicialMaiuscula(diaEmPalavras(dia, hoje)), posto, etiqueta].filter(Boolean).join(' · ')}
          </span>
          {endereco && <span className="text-sm text-slate-600">{endereco}</span>}
        </span>
      </button>
    </SecaoDoPortal>
  )
}

const COM_A_EMPRESA = 4

/**
 * The title counts all matters, while the rows stop at COM_A_EMPRESA: with 6 matters, four rows
 * appear under a count of 6.
 */
function ComAEmpresa({ assuntos }: { assuntos: ResumoDoPortal['comAEmpresa'] }) {
  const { hoje, ir } = usePortal()
  // Returning null leaves the wrapper in Inicio empty, and its empty:hidden class then removes it,
  // so no gap is left in the layout.
  if (!assuntos.length) return null
  return (
    <SecaoDoPortal titulo="Com a empresa" contagem={assuntos.length}>
      <GrupoDeLinhas>
        {assuntos.slice(0, COM_A_EMPRESA).map(({ id, titulo, situacao, ate }) => (
          <LinhaDaLista
            key={id}
            titulo={titulo}
            apoio={[situacao, ate && `resposta até ${diaEmPalavras(ate, hoje)}`].filter(Boolean).join(' · ')}
            aoClicar={() => ir(`pedidos/${encodeURIComponent(id)}`)}
          />
        ))}
      </GrupoDeLinhas>
    </SecaoDoPortal>
  )
}

interface PropsDoAtalho {
  icone: LucideIcon
  para: string
  children: ReactNode
}
/**
 * icone is renamed with a capital letter because JSX would read a lowercase name as an HTML tag.
 */
function Atalho({ icone: Icone, para, children }: PropsDoAtalho) {
  const { ir } = usePortal()
  return (
    <button
      type="button"
      onClick={() => ir(para)}
      className="cartao flex min-h-20 flex-col items-start justify-between gap-2 rounded-xl p-3 text-left hover:bg-slate-50"
    >
      <Icone aria-hidden size={20} className="text-marca-700" />
      <span className="font-medium text-slate-900">{children}</span>
    </button>
  )
}

function Atalhos({ publicados, batida }: { publicados: readonly ItemPublicado[]; batida: boolean }) {
  const { hoje, prefs } = usePortal()
  // Picks the payslip with the latest competencia, compared as text; one without it counts as ''
  // and sorts last. filter returns a new array, so the sort doesn't disturb the publicados
  // received. With no payslip the result is undefined.
  const contracheque = publicados
    .filter(({ tipo }) => tipo === 'contracheque')
    .sort((a, b) => ((a.competencia ?? '') < (b.competencia ?? '') ? 1 : -1))[0]
  // Without a payslip the shortcut opens the list of documents. One that has no competencia still
  // opens directly, under the general label. Larger type puts the shortcuts in a single column.
  return (
    <SecaoDoPortal titulo="Atalhos">
      <div className={juntarClasses('grid gap-2', !prefs.letraMaior && 'grid-cols-2')}>
        {batida ? (
          <Atalho icone={Clock} para="pedir/ponto_esquecido">
            Faltou uma batida
          </Atalho>
        ) : (
          <Atalho icone={CalendarDays} para="escala">
            Minha escala
          </Atalho>
        )}
        <Atalho
          icone={FileText}
          para={contracheque ? `documentos/${encodeURIComponent(contracheque.id)}` : 'documentos'}
        >
          {contracheque?.competencia
            ? `Contracheque de ${nomeDoMes(contracheque.competencia, hoje)}`
            : 'Meus contracheques'}
        </Atalho>
        <Atalho icone={Package} para="materiais">
          Meus materiais
        </Atalho>
        <Atalho icone={MessageCircle} para="ajuda">
          Falar com o RH
        </Atalho>
      </div>
    </SecaoDoPortal>
  )
}

function SeusDocumentos() {
  const { ir } = usePortal()
  return (
    <SecaoDoPortal titulo="Seus documentos">
      <GrupoDeLinhas>
        <LinhaDaLista
          titulo="Ver os meus documentos"
          apoio="Eles continuam aqui depois da saída."
          aoClicar={() => ir('documentos')}
        />
      </GrupoDeLinhas>
    </SecaoDoPortal>
  )
}

function Inicio({ resumo, avisos }: { resumo: ResumoDoPortal; avisos: number }) {
  const { pessoa, contagens, precisaDeVoce, proximoPagamento, proximoTurno, comAEmpresa, senhaNova } = resumo
  const documentos = useDocumentosComReserva()
  const abertos = useTiposAbertos()
  // Empty until the documents arrive, or if they fail. The month and the payslip shortcut are
  // first drawn without them and are worked out again when they come.
  const publicados = documentos.dados?.publicados ?? []
  const desligada = pessoa.situacao === 'desligada'
  const mes = mesDoPagamento(resumo, publicados)
  // A null count stands for a part that couldn't be read, unlike 0, which is a real count. Either
  // that or a warning stops ParaVoceFazer from claiming that everything is up to date.
  const comFalha = avisos > 0 || Object.values(contagens).includes(null)
  // On narrow screens 'contents' dissolves both columns, so the order classes rule one single
  // sequence: tasks, shift, payment, company, shortcuts. On wide screens tasks and payment form
  // the left column and the others the right. A new block needs an order class of its own, or it
  // rises to the top beside the tasks. The month's stages take precedence over the single next
  // payment, and a null turnos count hides the shift section, so a failed read isn't shown as
  // having no shift.
  return (
    <>
      <Saudacao nome={pessoa.primeiroNome} apoio={desligada ? '' : pessoa.posto} situacao={pessoa.situacaoTexto} />
      {senhaNova && <AvisoDoPortal>{senhaNova}</AvisoDoPortal>}
      <div className="flex flex-col gap-6 lg:grid lg:grid-cols-[1.35fr_1fr] lg:items-start">
        <div className="contents lg:flex lg:flex-col lg:gap-6">
          <ParaVoceFazer itens={precisaDeVoce} comFalha={comFalha} desligada={desligada} abertos={abertos} />
          <div className="order-2 empty:hidden">
            {mes ? <OSeuMes {...mes} /> : proximoPagamento && <ProximoPagamento {...proximoPagamento} />}
          </div>
        </div>
        <div className="contents lg:flex lg:flex-col lg:gap-6">
          <div className="order-1 empty:hidden">
            {!desligada && contagens.turnos !== null && (
              <ProximoTurno turno={proximoTurno} ativa={pessoa.situacao === 'ativa'} />
            )}
          </div>
          <div className="order-3 empty:hidden">
            <ComAEmpresa assuntos={comAEmpresa} />
          </div>
          <div className="order-4">
            {desligada ? (
              <SeusDocumentos />
            ) : (
              <Atalhos publicados={publicados} batida={abertos?.has('ponto_esquecido') ?? false} />
            )}
          </div>
        </div>
      </div>
    </>
  )
}

const DOCUMENTOS_A_VISTA = 4

/** O resumo falhou: os documentos ainda se leem. */
function InicioSemResumo({ erro, recarregar }: { erro: string; recarregar: () => void }) {
  const { hoje, ir } = usePortal()
  const documentos = useDocumentosComReserva()
  // Without documents there are two cases: they failed as well, and the summary's error is shown,
  // or they are still on the way, and the skeleton holds the place.
  if (!documentos.dados)
    return documentos.erro ? (
      <FalhaComNovaTentativa
        titulo="Não deu para abrir o início"
        texto={erro}
        tentar={() => {
          // Here both sources failed, so both are read again. Once the documents are on screen,
          // the retry button further down repeats only the summary.
          recarregar()
          documentos.recarregar()
        }}
      />
    ) : (
      <EsqueletoDoPortal linhas={5} />
    )
  const itens = itensDosDocumentos(documentos.dados, hoje)
  // The last row leads to the full list even when there are no documents, so this fallback offers
  // a way on in either case.
  return (
    <>
      <Saudacao />
      <AvisoDoPortal>O resto do início não abriu agora. Seus documentos estão aqui.</AvisoDoPortal>
      <BotaoDoPortal tipo="link" className="self-start" aoClicar={recarregar}>
        Tentar abrir o resto de novo
      </BotaoDoPortal>
      <SecaoDoPortal titulo="Seus documentos">
        <GrupoDeLinhas>
          {itens.slice(0, DOCUMENTOS_A_VISTA).map(({ chave, titulo, palavra, tom, faltaVoce }) => (
            <LinhaDaLista
              key={chave}
              titulo={titulo}
              forte={faltaVoce}
              aoLado={<SeloDoPortal tom={tom}>{palavra}</SeloDoPortal>}
              aoClicar={() => ir(`documentos/${encodeURIComponent(chave)}`)}
            />
          ))}
          <LinhaDaLista
            titulo={itens.length ? 'Ver todos os documentos' : 'Ver os meus documentos'}
            aoClicar={() => ir('documentos')}
          />
        </GrupoDeLinhas>
      </SecaoDoPortal>
    </>
  )
}

export function TelaInicio() {
  const estado = usePortalMeu('resumo')
  const { dados, motivo, erro, recarregar, avisos } = estado
  // The fallback is only for an error with nothing else to show. If earlier data is at hand it
  // stays in use, and a refusal with a motivo is left for EstadoDaParte to present.
  if (erro && !dados && !motivo) return <InicioSemResumo erro={erro} recarregar={recarregar} />
  return (
    <EstadoDaParte estado={estado} oQue="o início" linhas={5}>
      {resumo => <Inicio resumo={resumo} avisos={avisos.length} />}
    </EstadoDaParte>
  )
}
