import { useState } from 'react'
import type { PropsDaAba } from '@/cadastro/ficha/contrato'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { BotaoCancelar } from '@/data/ui/janelas/BotaoCancelar'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { DescontoPeloContrato } from '@/escalas/postos/DescontoPeloContrato'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { excecaoComClausula, lerExcecaoDeAusencia, ROTULOS_DAS_AUSENCIAS } from '../politica/ausencias'
import type { ExcecaoDeAusencia, MotivoDeAusencia } from '../tipos'

const TITULO = 'Vales nas ausências'
const TEXTOS = { incluir: 'Exceção desta pessoa', clausula: 'Cláusula ou aditivo', herda: 'Como no posto' }

interface PropsDaJanela extends PropsDaAba {
  guardada: ExcecaoDeAusencia | null
  aoFechar: () => void
}

/** Grava na hora, sem esperar o botão da ficha. */
function JanelaDaExcecao({ ficha, guardada, aoFechar }: PropsDaJanela) {
  const [regra, setRegra] = useState<ExcecaoDeAusencia | null>(guardada ?? { motivos: {}, clausula: '' })
  const [gravando, setGravando] = useState(false)
  const [erro, setErro] = useState('')

  async function gravar() {
    const descontoDoDiaDaPessoa = excecaoComClausula(regra)
    if (regra && !descontoDoDiaDaPessoa)
      return setErro('Escreva a cláusula e diga o que muda em alguma ausência — ou tire a regra.')
    setGravando(true)
    try {
      await ficha.gravarAgora({ descontoDoDiaDaPessoa }, regra ? 'Exceção gravada na ficha.' : 'Exceção apagada.')
      aoFechar()
    } catch (falha) {
      setErro(mensagemDeErro(falha, 'gravar a exceção'))
      setGravando(false)
    }
  }

  return (
    <Janela
      open
      onClose={aoFechar}
      title={TITULO}
      footer={
        <>
          <BotaoCancelar />
          <Botao disabled={gravando} onClick={() => void gravar()}>
            {gravando ? 'Gravando…' : 'Gravar'}
          </Botao>
        </>
      }
    >
      <div className="flex flex-col gap-3">
        <DescontoPeloContrato regra={regra} mudar={setRegra} textos={TEXTOS} />
        {erro && (
          <Aviso gravidade="impede" papel="alert">
            {erro}
          </Aviso>
        )}
      </div>
    </Janela>
  )
}

function resumo({ motivos, clausula }: ExcecaoDeAusencia): string {
  const ausencias = Object.keys(motivos).map(motivo => ROTULOS_DAS_AUSENCIAS[motivo as MotivoDeAusencia])
  return `Regra própria em dia de ${ausencias.join(', ')}${clausula ? ` (${clausula})` : ''}.`
}

export function ValesNasAusencias({ ficha }: PropsDaAba) {
  const [aberta, setAberta] = useState(false)
  const guardada = lerExcecaoDeAusencia(ficha.guardada?.descontoDoDiaDaPessoa)
  if (!ficha.id) return null
  return (
    <SecaoDaPagina>
      <CartaoTitulo
        acoes={
          ficha.pode.editar && (
            <Botao variante="escritorio" onClick={() => setAberta(true)}>
              {guardada ? 'Mudar a regra' : 'Dar regra própria'}
            </Botao>
          )
        }
      >
        {TITULO}
      </CartaoTitulo>
      <p className="text-sm text-slate-700">
        {guardada ? resumo(guardada) : 'Como dizem a convenção e o contrato do posto.'}
      </p>
      {aberta && <JanelaDaExcecao ficha={ficha} guardada={guardada} aoFechar={() => setAberta(false)} />}
    </SecaoDaPagina>
  )
}
