/*
 * Draws the drawer of one post: what its contract expects, what is there, and the papers that can
 * be printed. The post's assets are matched against the expected ones, and the shortages are then
 * crossed with the explanations read for that post. The resulting lines feed the chips, the
 * explanation window and the printed list alike, so screen and paper agree. Local state only says
 * which window is open; the assets and the catalogue come from the `acervo` received.
 */
import { onde } from '@nuvem/cliente/banco'
import { recusarSe } from '@nuvem/comum/erros'
import { useState } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { useDepoisDeLer } from '@/data/leituras/useDepoisDeLer'
import { abrirPapel } from '@/data/papel/abrir'
import { pluralizar } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Gaveta } from '@/data/ui/janelas/Gaveta'
import { MenuDeAcoes } from '@/data/ui/janelas/MenuDeAcoes'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import type { Posto } from '@/escalas/tipos'
import { useAuth } from '@/sessao/contexto'
import { podeAbrir } from '@/sessao/permissoes/decidir'
import { cuidaDosPostos } from '@/sessao/permissoes/direitos'
import { ondeEstaOBem } from '../bens/ondeEstaOBem'
import { cruzarFaltasComPromessas, rotulosDosMotivosDeFalta, totaisDasFaltas } from '../conferir/patrimonioFaltas'
import { useMarcaDoPosto } from '../dados/useMarcaDoPosto'
import { SeloDoEstado } from '../patrimonio/SeloDoEstado'
import type { Acervo } from '../patrimonio/useAcervo'
import type { PromessaDeFalta } from '../tipos'
import { ChipsDoPrevisto } from './ChipsDoPrevisto'
import type { LinhaCruzada } from './estadoDaLinha'
import { type EditorDoPrevisto, encerrarPromessa } from './gravarPosto'
import { JanelaDaFalta } from './JanelaDaFalta'
import { abrirEditor, JanelaDoPrevisto } from './JanelaDoPrevisto'
import { PapeisDoPosto } from './PapeisDoPosto'
import { papelDosEquipamentosDoPosto } from './papelDosEquipamentosDoPosto'
import { bensDoPosto, ehConsumoPrevisto, fonteDosNumeros, linhasDoPosto, resumoDoPosto } from './patrimonioPosto'

interface Props {
  posto: Posto
  acervo: Acervo
  aoAbrirBem: (ativoId: string) => void
  aoFechar: () => void
}

/**
 * The two client versions differ only in whether the deadlines are included. `as const` keeps the
 * literal values, from which `imprimir` takes the type of its argument.
 */
const VIAS = [
  { id: 'interna', rotulo: 'Uso interno, com os motivos', versao: 'interna', incluirPrazos: false },
  { id: 'cliente', rotulo: 'Para o cliente', versao: 'cliente', incluirPrazos: false },
  { id: 'cliente-prazos', rotulo: 'Para o cliente, com os prazos', versao: 'cliente', incluirPrazos: true },
] as const

export function GavetaDoPosto({ posto, acervo, aoAbrirBem, aoFechar }: Props) {
  const { ator, role, permissoes, isSuperAdmin } = useAuth()
  // The reading of the brand is kept because printing waits for it as well as for the
  // explanations.
  const { marcaDoPosto, leitura: daMarca } = useMarcaDoPosto()
  const { gravar, gravando } = useGravacao()
  // Asks only for the explanations of this post, so the orphans found below are also only its own.
  const explicacoes = useCollection('ativos_faltas', onde('postoId', '==', posto.id))
  const { data: promessas } = explicacoes
  const leitura = estadoDasLeituras(explicacoes)
  // Keeps the category and not the line, which is rebuilt on each render. The window thus gets the
  // current line through `linhaExplicada`, and goes away if the category is no longer among them.
  const [explicando, setExplicando] = useState<string | null>(null)
  // Null means closed. The editor's content is made from the post at the moment of the click, by
  // abrirEditor.
  const [editor, setEditor] = useState<EditorDoPrevisto | null>(null)
  const { ativos, catalogo, clientePorId } = acervo
  // One day serves the whole render: the crossing of the explanations, the chips and the paper, so
  // they cannot disagree around midnight.
  const dia = hoje()
  const bens = bensDoPosto(ativos, posto.id)
  // The order matters: the assets of the post first, then its expected lines, and only then the
  // explanations, whose validity depends on the day.
  const linhas: LinhaCruzada[] = cruzarFaltasComPromessas(linhasDoPosto(bens, posto, catalogo), promessas, dia)
  // Explanations for a category the post no longer expects. They have no chip to hang on, so each
  // gets a notice of its own with the button to end it.
  const { orfas } = totaisDasFaltas(linhas, promessas)
  const clienteNome = clientePorId.get(posto.clienteId)?.nome ?? null
  // Without a signed-in actor nobody may act. This one flag governs editing what is expected,
  // explaining a shortage, ending an explanation and issuing the post's papers; seeing and
  // printing the list do not depend on it.
  const cuida = !!ator && cuidaDosPostos(ator)
  // Says where the numbers come from: its sentence appears under the chips, and its fields go into
  // the summary of the paper.
  const fonte = fonteDosNumeros(bens, catalogo.agoraMs)
  // Consumables expected at the post go only to the printed list, not to the chips. A post with
  // nothing registered counts as an empty list.
  const consumo = (posto.previstoBens ?? []).filter(linha => ehConsumoPrevisto(linha, catalogo.tiposConsumoExtras))
  // Undefined while nothing is being explained, which keeps the window closed.
  const linhaExplicada = linhas.find(({ categoria }) => categoria === explicando)

  // A separate instance from the one above, whose `gravando` is what disables the button that ends
  // an explanation.
  const doPapel = useGravacao()
  // Sem as explicações lidas, o papel diria que ninguém explicou falta nenhuma.
  const imprimir = useDepoisDeLer(
    estadoDasLeituras(leitura, daMarca),
    ({ versao, incluirPrazos }: (typeof VIAS)[number]) => {
      // Assembled on request, not on each render, with the clock read at that moment. In the
      // summary `fonte` is spread last, so its fields win over any of the same name from
      // resumoDoPosto.
      const papel = papelDosEquipamentosDoPosto({
        versao,
        incluirPrazos,
        linhas,
        consumo,
        posto,
        clienteNome,
        marca: marcaDoPosto({ postoId: posto.id, data: dia }),
        resumo: { ...resumoDoPosto(linhas), ...fonte },
        responsavel: ator?.nome,
        hojeISO: dia,
        agoraMs: Date.now(),
      })
      recusarSe(abrirPapel(papel, 'a lista'))
      return null
    },
  )
  const encerrar = (promessa: PromessaDeFalta) =>
    gravar(async () => {
      // Awaited before the message is returned, so a failure rejects and the text saying it no
      // longer applies is not reached.
      await encerrarPromessa(promessa)
      return 'A explicação deixou de valer.'
    }, 'encerrar a explicação')

  return (
    <Gaveta
      aberto
      largura="max-w-[44rem]"
      titulo={posto.nome}
      subtitulo={clienteNome}
      aoFechar={aoFechar}
      rodape={
        <>
          {podeAbrir(role, 'auditoria-posto', permissoes, isSuperAdmin) && (
            <span className="mr-auto text-sm">
              <LinkDeRota to={`/app/auditoria-posto?posto=${posto.id}`}>Conferir os bens no posto</LinkDeRota>
            </span>
          )}
          <MenuDeAcoes
            rotulo="Imprimir"
            rotuloAcessivel="Imprimir os equipamentos do posto"
            itens={VIAS.map(via => ({
              id: via.id,
              rotulo: via.rotulo,
              // The printing runs inside `gravar`, so a refusal thrown while opening the paper
              // reaches that hook instead of being lost in the click.
              aoClicar: () => doPapel.gravar(() => imprimir(via)),
            }))}
          />
          {cuida && (
            <Botao variante="secundario" onClick={() => setEditor(abrirEditor(posto))}>
              Editar o previsto
            </Botao>
          )}
        </>
      }
    >
      <div className="flex flex-col gap-5">
        <section className="flex flex-col gap-2">
          <h4 className="text-sm font-semibold text-slate-900">O que o contrato prevê</h4>
          {leitura.erro ? (
            <ErroComTentar mensagem={`Não consegui ler as explicações do que falta: ${leitura.erro}`} />
          ) : leitura.carregando ? (
            <Esqueleto linhas={1} altura="h-9" />
          ) : (
            <ChipsDoPrevisto
              linhas={linhas}
              hojeISO={dia}
              aoExplicar={cuida ? ({ categoria }) => setExplicando(categoria) : undefined}
            />
          )}
          {linhas.length > 0 && <p className="text-xs text-slate-600">De onde vem este número: {fonte.frase}.</p>}
          {orfas.map(promessa => (
            <Aviso
              key={promessa.id}
              gravidade="info"
              acoes={
                cuida && (
                  <Botao variante="escritorio" disabled={gravando} onClick={() => encerrar(promessa)}>
                    Encerrar
                  </Botao>
                )
              }
            >
              Há uma explicação de falta para {promessa.categoria}, que este posto já não espera (
              {rotulosDosMotivosDeFalta[promessa.motivo] ?? promessa.motivo}).
            </Aviso>
          ))}
        </section>
        <section>
          <h4 className="text-sm font-semibold text-slate-900">
            {bens.length ? pluralizar(bens.length, 'bem deste posto', 'bens deste posto') : 'Nenhum bem neste posto'}
          </h4>
          <ul className="divide-y divide-slate-100 text-sm">
            {bens.map(ativo => (
              <li key={ativo.id} className="flex flex-wrap items-center gap-x-3 gap-y-1 py-2">
                <button
                  type="button"
                  className="font-medium text-marca-700 hover:underline max-sm:py-1.5"
                  onClick={() => aoAbrirBem(ativo.id)}
                >
                  {ativo.patrimonio} · {ativo.categoria}
                </button>
                <span className="min-w-0 flex-1 truncate text-slate-600">
                  {ativo.posseTipo !== 'posto' && ondeEstaOBem(ativo)}
                </span>
                <SeloDoEstado ativo={ativo} />
              </li>
            ))}
          </ul>
        </section>
        <PapeisDoPosto posto={posto} clienteNome={clienteNome} ativos={bens} podeEmitir={cuida} />
      </div>
      {linhaExplicada && (
        <JanelaDaFalta postoId={posto.id} linha={linhaExplicada} aoFechar={() => setExplicando(null)} />
      )}
      {editor && <JanelaDoPrevisto posto={posto} editor={editor} aoFechar={() => setEditor(null)} />}
    </Gaveta>
  )
}
