/*
 * Runs an open count, from typing numbers to sending, concluding, returning or cancelling it. The
 * numbers live in `useNumerosDaContagem`; this screen merges them with lines found by label,
 * filters the result and hands each line its callbacks. Permissions and the approval state decide
 * what is offered: those who count get editable lines, those who decide on a waiting count get its
 * differences, and others see the lines read-only. Concluding goes through a dialog that receives
 * the save function.
 */
import { ScanLine } from 'lucide-react'
import { useMemo, useState } from 'react'
import { normalizarTexto } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { textoCasa } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { Botao } from '@/data/ui/pagina/Botao'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import { useAuth } from '@/sessao/contexto'
import { rotulosDasAcoesDeEstoque } from '@/sessao/permissoes/acoes'
import { atorPode, temPapel } from '@/sessao/permissoes/ator'
import { LeitorNaTela } from '../conferir/ler/LeitorNaTela'
import { sinalizarLeitura } from '../dados/sinalDaLeitura'
import type { CadastroDoAlmox } from '../dados/useCadastroDoAlmox'
import { CabecalhoDoAberto } from '../pagina/CabecalhoDoAberto'
import { chamarAlmoxarifado } from '../saldos/chamarAlmoxarifado'
import { lerCodigoDoAlmox } from '../saldos/codigos'
import {
  avisoDaContagemEmAprovacao,
  linhaParaContar,
  linhasDaEtiqueta,
  motivoParaNaoCancelarContagem,
  podeDecidirContagem,
} from '../saldos/contagem'
import { nomeDoAlmoxarifado } from '../saldos/locais'
import { chaveDaLinha } from '../saldos/saldo'
import type { ContagemDoAlmoxarifado, LinhaDaContagem } from '../tiposDoMaterial'
import { estaContada, progressoDaContagem, seloDaContagem } from './contagens'
import { DiferencasAteAgora } from './DiferencasAteAgora'
import { JanelaDeConcluir } from './JanelaDeConcluir'
import { LinhaNaContagem } from './LinhaNaContagem'
import { useNumerosDaContagem } from './useNumerosDaContagem'

const VISTAS = { todas: 'Todas', faltam: 'Por contar' }
const ROTULO_DE_AJUSTAR = rotulosDasAcoesDeEstoque.almoxAjustar

interface Props {
  contagem: ContagemDoAlmoxarifado
  cadastro: CadastroDoAlmox
  aoVoltar: () => void
}

/** Leva ao campo seguinte: quem conta não tira a mão do teclado. */
function irAoSeguinte(chave: string): void {
  // The order comes from the page itself, so it follows whatever filters and sorting are in force.
  const campos = [...document.querySelectorAll<HTMLInputElement>('input[data-chave]')]
  // The last field has no successor and the focus stays put. A key that is not found gives -1,
  // plus one is 0, so the focus goes to the first field.
  campos[campos.findIndex(campo => campo.dataset.chave === chave) + 1]?.focus()
}

/** Conta-se às cegas: nada nesta tela diz quanto o sistema espera. */
export function TelaDaContagem({ contagem, cadastro, aoVoltar }: Props) {
  const { ator } = useAuth()
  const { id, numero, escopo, localId, aguardandoAprovacao } = contagem
  const { itens, itensPorId, saldos, locais } = cadastro
  const numeros = useNumerosDaContagem(contagem)
  const { gravar, gravando } = useGravacao({ frase: erro => (erro as Error).message })
  const [busca, setBusca] = useState('')
  const [vista, setVista] = useState<keyof typeof VISTAS>('todas')
  const [lendo, setLendo] = useState(false)
  // Holds the lines of the latest label read. They are highlighted and moved to the top, and they
  // may be lines the count does not have yet.
  const [lidas, setLidas] = useState<readonly LinhaDaContagem[]>([])
  const [semItem, setSemItem] = useState('')
  const [concluindo, setConcluindo] = useState(false)

  // Built even without a signed-in actor, with an empty uid and no admin role, so the rules below
  // can be asked without special cases.
  const quem = { uid: ator?.uid ?? '', admin: !!ator && temPapel(ator, 'Admin') }
  const ajusta = !!ator && atorPode(ator, 'almoxAjustar')
  const cuida = !!ator && atorPode(ator, 'almoxEntregar')
  // While approval is pending nobody types, not even someone allowed to count; returning the count
  // opens it to numbers again.
  const conta = cuida && !aguardandoAprovacao
  // Deciding has its own rule, separate from counting: someone may count without deciding, and
  // then the main button sends for approval instead of concluding.
  const decide = podeDecidirContagem(contagem, quem, ajusta)
  // Holds the reason that blocks cancelling, or nothing. The same text disables the button and
  // explains it in the tooltip.
  const naoCancela = motivoParaNaoCancelarContagem(contagem, quem, ajusta, ROTULO_DE_AJUSTAR)

  const marcadas = useMemo(() => new Set(lidas.map(chaveDaLinha)), [lidas])
  const daContagem = new Set(contagem.linhas.map(chaveDaLinha))
  // Um item que se achou na prateleira e a contagem não esperava entra nela com o número.
  const digitadas = [...numeros.digitados.values()].flatMap(({ itemId, tamanho }) => {
    // Digits whose item is not in the register produce no extra line, because `linhaParaContar`
    // needs the item.
    const item = itensPorId.get(itemId)
    return item ? linhaParaContar(item, tamanho) : []
  })
  // Lines already in the count are dropped here because they come through `numeros.linhas`;
  // keeping them would show them twice.
  const deFora = [...lidas, ...digitadas].filter(linha => !daContagem.has(chaveDaLinha(linha)))
  // A line both read and typed would appear twice, so the Map keeps one per key: the position of
  // the first and the content of the last. `comODigitado` then puts the typed number on it.
  const achadas = [...new Map(deFora.map(linha => [chaveDaLinha(linha), linha])).values()].map(numeros.comODigitado)
  const todas = [...achadas, ...numeros.linhas]
  // Progress is taken from `numeros.linhas`, so lines merely found on the shelf do not enter the
  // total on this screen.
  const { contadas, total } = progressoDaContagem(numeros.linhas)
  // In 'faltam', a line with an unsaved number stays visible, or it would vanish at the first
  // digit while still being typed. Marked lines go first: with b marked and a not, 1 - 0 is
  // positive and b moves ahead. Equal lines keep their order, as the sort is stable.
  const visiveis = todas
    .filter(linha => vista === 'todas' || !estaContada(linha) || linha.aSalvar)
    .filter(({ nome, tamanho, itemId }) => textoCasa(busca, nome, tamanho, itensPorId.get(itemId)?.codigo))
    .sort((a, b) => Number(marcadas.has(chaveDaLinha(b))) - Number(marcadas.has(chaveDaLinha(a))))

  // Accepts a label or a plain item code. What is not recognised as an item label is compared with
  // the item codes after both are normalised.
  function aoLer(codigo: string) {
    const lido = lerCodigoDoAlmox(codigo, itens)
    // Blank input gives an empty string, and the check in `find` stops it from matching an item
    // whose code is also empty.
    const digitado = normalizarTexto(codigo.trim())
    const item =
      lido?.tipo === 'item'
        ? itensPorId.get(lido.itemId)
        : itens.find(outro => digitado && normalizarTexto(outro.codigo) === digitado)
    // Only a label can carry a size; an item found by its code goes on with null.
    const tamanho = lido?.tipo === 'item' ? lido.tamanho : null
    // The signal and the message are updated on every read, so a good read also clears the
    // complaint about the previous one.
    sinalizarLeitura(!!item)
    setSemItem(item ? '' : `"${codigo.trim()}" não é a etiqueta nem o código de um item.`)
    if (!item) return
    // The search and the view are reset because either could hide the very lines that were just
    // read.
    setBusca('')
    setVista('todas')
    // Replaces the lines of the previous read instead of adding to them. A found line that already
    // has a typed number remains through `digitadas`.
    setLidas(linhasDaEtiqueta(contagem, item, tamanho, saldos.get(item.id)))
  }

  const devolver = () =>
    gravar(async () => {
      await chamarAlmoxarifado({ acao: 'contagemDevolver', contagemId: id })
      return `Contagem ${numero} devolvida: já recebe números de novo.`
    })

  async function cancelar() {
    const certeza = await pedirConfirmacao({
      titulo: `Cancelar a contagem ${numero}?`,
      tom: 'perigo',
      mensagem: 'Os números dela não mudam o estoque, e ela não volta a abrir.',
      confirmar: 'Cancelar a contagem',
      cancelar: 'Voltar',
    })
    // Giving up in the question ends here, before anything is sent.
    if (!certeza) return
    const feito = await gravar(async () => {
      await chamarAlmoxarifado({ acao: 'contagemCancelar', contagemId: id })
      return `Contagem ${numero} cancelada.`
    })
    // Leaves the screen only after the server has accepted; on failure the count stays open with
    // its error shown.
    if (feito) aoVoltar()
  }

  return (
    <>
      <CabecalhoDoAberto
        lista="Contagens"
        aoVoltar={aoVoltar}
        titulo={
          <>
            {numero} <Selo tom={seloDaContagem(contagem).tom}>{seloDaContagem(contagem).rotulo}</Selo>
          </>
        }
        apoio={`${escopo} · ${nomeDoAlmoxarifado(localId, locais)} · ${contadas} de ${total} contadas`}
      >
        {cuida && (
          <Botao
            variante="fantasma"
            disabled={gravando || !!naoCancela}
            title={naoCancela ?? undefined}
            onClick={cancelar}
          >
            Cancelar
          </Botao>
        )}
        {aguardandoAprovacao && decide && (
          <Botao variante="secundario" disabled={gravando} onClick={devolver}>
            Devolver para recontar
          </Botao>
        )}
        {(conta || (aguardandoAprovacao && decide)) && (
          <Botao disabled={gravando} onClick={() => setConcluindo(true)}>
            {decide ? 'Concluir a contagem' : 'Enviar para aprovação'}
          </Botao>
        )}
      </CabecalhoDoAberto>
      {aguardandoAprovacao && <Aviso gravidade="info">{avisoDaContagemEmAprovacao(contagem, ROTULO_DE_AJUSTAR)}</Aviso>}
      {numeros.falha && (
        <Aviso papel="alert">
          {numeros.falha} {numeros.porSalvar > 0 && `Por salvar: ${numeros.porSalvar}.`}
        </Aviso>
      )}
      {aguardandoAprovacao && decide ? (
        <DiferencasAteAgora contagem={contagem} cadastro={cadastro} />
      ) : (
        <>
          <div data-sem-aviso className="flex flex-wrap items-center gap-3">
            <CaixaDeBusca valor={busca} aoMudar={setBusca} placeholder="Item, código ou tamanho…" />
            <Segmentos rotulo="Linhas" valor={vista} opcoes={VISTAS} aoMudar={setVista} />
            {conta && (
              <Botao
                variante="secundario"
                icone={<ScanLine aria-hidden size={16} />}
                aria-expanded={lendo}
                onClick={() => setLendo(!lendo)}
              >
                Ler etiquetas
              </Botao>
            )}
          </div>
          {lendo && conta && (
            <div className="max-w-xl">
              <LeitorNaTela aoLer={aoLer} />
            </div>
          )}
          {semItem && <Aviso papel="alert">{semItem}</Aviso>}
          <div className="overflow-hidden rounded-lg border border-slate-200 bg-white">
            {visiveis.length ? (
              <ListaLonga itens={visiveis} idDe={chaveDaLinha} alturaDoItem={70}>
                {linha => (
                  <LinhaNaContagem
                    linha={linha}
                    item={itensPorId.get(linha.itemId)}
                    aberta={conta}
                    marcada={marcadas.has(chaveDaLinha(linha))}
                    aoDigitar={contado => numeros.digitar(linha, contado)}
                    aoConfirmar={() => irAoSeguinte(chaveDaLinha(linha))}
                  />
                )}
              </ListaLonga>
            ) : (
              <MensagemVazia
                message={busca ? 'Nenhuma linha com esta busca.' : 'Tudo contado.'}
                aoLimpar={busca ? () => setBusca('') : undefined}
              />
            )}
          </div>
        </>
      )}
      {concluindo && (
        <JanelaDeConcluir
          contagem={contagem}
          quem={quem}
          decide={decide}
          porContar={total - contadas}
          salvarOsNumeros={numeros.salvar}
          aoFechar={() => setConcluindo(false)}
        />
      )}
    </>
  )
}
