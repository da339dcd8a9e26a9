/*
 * Lists an employee's pay slips from newest to oldest, opens one on screen, and lets the person
 * print it or acknowledge it. The list component reads the slips and decides which is open; the
 * open one registers its first opening and is drawn from a single set of data for both screen and
 * print. The acknowledgement depends on three things read separately: whether it was already
 * given, whether the paper passes the check for changes, and whether the account accepted
 * electronic receipt.
 */
import { onde } from '@nuvem/cliente/banco'
import { useEffect, useState } from 'react'
import { competenciaPorExtenso, diaBr } from '@/data/calendario/textos'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { abrirPapel } from '@/data/papel/abrir'
import { comInicialMaiuscula } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Botao } from '@/data/ui/pagina/Botao'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { comACiencia } from '@/folha/contracheques/comACiencia'
import { COLECAO_PORTAL_MARCAS, type Contracheque, type MarcaDoPortal } from '@/folha/contracheques/contracheque'
import {
  type DocumentoDePagamento,
  ehDocumentoAnual,
  TITULOS_DOS_DOCUMENTOS_DE_PAGAMENTO,
} from '@/folha/contracheques/documento'
import { MODELO_PADRAO, MODELOS_DE_CONTRACHEQUE } from '@/folha/contracheques/papel/modelos'
import { modeloDeFabrica, serveAoTipo } from '@/folha/contracheques/papel/modelosDaEmpresa'
import { renderizarContracheques } from '@/folha/contracheques/papel/renderizar'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { fonteDoPortal } from '../moldura/fonteDoPortal'
import { type QuemSou, useAdesao } from './adesao'
import { usePapelConferido } from './papelMudou'
import { SeletorDePapeis } from './SeletorDePapeis'

type NaFila = Pick<Contracheque, 'competencia' | 'tipo'>

/** Do mais novo ao mais antigo. */
export const emOrdem = <C extends NaFila>(contracheques: readonly C[]): C[] => {
  // The month comes first in the key, so `2025-12mensal` sorts ahead of `2025-11mensal`. Within
  // one month the kind decides, in reverse alphabetical order.
  const chave = ({ competencia, tipo }: NaFila) => competencia + tipo
  // `toSorted` returns a new array, so the data handed over by the read hook is not reordered in
  // place.
  return contracheques.toSorted((a, b) => (chave(a) < chave(b) ? 1 : -1))
}

/** "2026" num informe anual; nos outros, o mês, e embaixo quanto se recebe ou que papel é. */
export function fichaDoContracheque({ id, competencia, tipo, documento, ciencia, abertoEm }: Contracheque) {
  // An acknowledgement outranks the opening date. A slip that was opened but not acknowledged gets
  // no suffix, so a monthly one shows just its net amount.
  const feito = ciencia ? ' · ciente' : abertoEm ? '' : ' · novo'
  return {
    id,
    titulo: ehDocumentoAnual(documento)
      ? competencia.slice(0, 4)
      : comInicialMaiuscula(competenciaPorExtenso(competencia)),
    apoio:
      (tipo === 'mensal' ? formatarCentavos(documento.liquido) : TITULOS_DOS_DOCUMENTOS_DE_PAGAMENTO[tipo]) + feito,
  }
}

/** O desenho de imprimir de cada espécie de recibo; a que não tem um seu sai no clássico. */
function modeloDeImpressao({ tipo }: DocumentoDePagamento): string {
  // Three choices in order: the factory model's base if it serves this kind, else the first listed
  // model that names the kind, else the default. The result is therefore a usable model name even
  // for a kind that no model lists.
  const { base } = modeloDeFabrica(tipo)
  const serve = serveAoTipo(base, tipo) ? base : MODELOS_DE_CONTRACHEQUE.find(({ tipos }) => tipos.includes(tipo))?.id
  return serve ?? MODELO_PADRAO
}

/**
 * The hooks run before the early returns because React needs them in the same order on each
 * render. A given acknowledgement is shown before the change check is considered; `mudou`, when
 * present, takes the place of the button, so a paper it flags cannot be acknowledged here.
 */
function Ciencia({ contracheque, ...quem }: QuemSou & { contracheque: Contracheque }) {
  const { aderiu, faltaAderir } = useAdesao(quem.uid)
  const { gravar, gravando } = useGravacao()
  const mudou = usePapelConferido(contracheque)
  const { ciencia } = contracheque
  if (ciencia) return <p className="text-sm text-slate-700">Ciência dada em {diaBr(ciencia.em)}</p>
  if (mudou) return mudou
  const dar = () =>
    gravar(async () => {
      // The sentence is returned after the write has finished; a failure throws past it, so
      // success is not announced.
      await fonteDoPortal(quem).darCiencia(contracheque)
      return 'Ciência registrada.'
    }, 'registrar a ciência')
  // While the agreement is still being read, the button is disabled and no hint appears. The hint
  // waits until the agreement is known to be missing.
  return (
    <div className="flex flex-col items-start gap-1">
      <Botao disabled={gravando || !aderiu} onClick={() => void dar()}>
        Li e confiro este documento
      </Botao>
      {faltaAderir && (
        <p className="text-sm text-slate-600">
          Para dar ciência, concorde primeiro com o recebimento eletrônico (acima).
        </p>
      )}
    </div>
  )
}

function UmContracheque({ contracheque, ...quem }: QuemSou & { contracheque: Contracheque }) {
  const notificar = useToast()
  const { uid, funcionarioId } = quem
  const { id, empresaId, tipo, abertoEm, documento } = contracheque
  const { data: marca } = useDoc<MarcaDoPortal>(COLECAO_PORTAL_MARCAS, empresaId)
  const novo = !abertoEm
  // The dependencies are the plain ids and not `quem`, which is a new object on each render and
  // would run the effect every time. A failure goes to the console alone, so the person can still
  // read the slip.
  useEffect(() => {
    if (novo)
      fonteDoPortal({ uid, funcionarioId })
        .registrarAbertura('contracheques', id)
        .catch(falha => console.error('contracheque: abertura não registrada', falha))
  }, [novo, id, uid, funcionarioId])

  // The company's current colour wins over the one stored in the document, which also serves while
  // the brand is still loading. The frame and the printout both use this object, so they carry the
  // same logo, colour and acknowledgement.
  const comMarca = comACiencia(contracheque, { logo: marca?.logoDataUrl, cor: marca?.cor ?? documento.empresa.cor })
  function baixar() {
    // Print uses the model for the kind of document, while the frame on screen uses
    // `cartao-grafico`.
    const papel = renderizarContracheques(modeloDeImpressao(documento), [comMarca])
    const problema = abrirPapel(papel, tipo === 'mensal' ? 'o contracheque' : 'o recibo')
    if (problema) notificar(problema, 'error')
  }
  return (
    <>
      <iframe
        title={fichaDoContracheque(contracheque).titulo}
        sandbox=""
        srcDoc={renderizarContracheques('cartao-grafico', [comMarca])}
        className="h-[70vh] w-full rounded-lg border border-slate-200 bg-white"
      />
      <div className="flex flex-wrap items-start gap-x-4 gap-y-3">
        <Botao variante="secundario" onClick={baixar}>
          Baixar PDF
        </Botao>
        <Ciencia contracheque={contracheque} {...quem} />
      </div>
      <p className="text-sm text-slate-600">
        Alguma coisa não bate? Fale com o Departamento Pessoal antes de dar ciência.
      </p>
    </>
  )
}

export function MeusContracheques({ funcionarioId, uid }: QuemSou) {
  // Hooks cannot be skipped, so without an employee id the query is pointed at `semColecao`
  // instead.
  const { data, carregando, erro } = useCollection(
    funcionarioId ? 'contracheques' : semColecao,
    onde('funcionarioId', '==', funcionarioId),
  )
  const [escolhido, escolher] = useState('')
  const contracheques = emOrdem(data)
  // Until a choice matches a listed id, the newest slip is open. The same fallback applies if the
  // chosen one leaves the list.
  const aberto = contracheques.find(({ id }) => id === escolhido) ?? contracheques[0]
  if (erro) return <ErroComTentar mensagem={mensagemDeErro(erro, 'ler os seus contracheques')} />
  if (!aberto)
    return carregando ? (
      <p role="status" className="text-sm text-slate-600">
        Carregando…
      </p>
    ) : (
      <Vazio titulo="Nenhum contracheque ainda. Quando o Departamento Pessoal fechar o mês e publicar, o seu contracheque aparece aqui." />
    )
  // The key mounts a fresh `UmContracheque` for each slip, so a write in progress or a check made
  // for one is not shown on the next.
  return (
    <>
      <SeletorDePapeis
        rotulo="Contracheques"
        papeis={contracheques.map(fichaDoContracheque)}
        escolhido={aberto.id}
        escolher={escolher}
      />
      <UmContracheque key={aberto.id} contracheque={aberto} uid={uid} funcionarioId={funcionarioId} />
    </>
  )
}
