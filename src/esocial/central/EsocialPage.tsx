/*
 * Lays out the eSocial page around the single `central` object returned by `useCentral`. That
 * object goes down to the cards, the strip of months, the tabs and the event window, which read
 * from it and call its actions. The current tab and the open event also come from the hook, so the
 * components here hold no state of their own. Loading, error and no company each have their own
 * display.
 */
import { Suspense } from 'react'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { AbaComContagem } from '@/data/ui/pagina/AbaComContagem'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { FILA_DE_ABAS } from '@/data/ui/pagina/estiloDasAbas'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { ABAS_DA_CENTRAL } from './abas'
import { Cartoes } from './Cartoes'
import { JanelaDoEvento } from './eventos/JanelaDoEvento'
import { AvisoDoEmpregador } from './mes/AvisoDoEmpregador'
import { FaixaDosMeses } from './mes/FaixaDosMeses'
import { type PropsDaAba, useCentral } from './useCentral'

const EscolhaDaEmpresa = ({ central: { empresa, empresas, escolher } }: PropsDaAba) => (
  <div data-sem-aviso className="w-80 max-w-full">
    <Selecao aria-label="Empregador" value={empresa.id} aoEscolher={escolher} opcoes={empresas} />
  </div>
)

function Abas({ central, pedida }: PropsDaAba & { pedida: string | null }) {
  const { empresa, ambiente, abertos, porGerar, abrirAba } = central
  // A tab that is missing or unknown falls back to the first one, so the list must not be empty.
  const {
    chave: atual,
    rotulo,
    Conteudo,
  } = ABAS_DA_CENTRAL.find(({ chave }) => chave === pedida) ?? ABAS_DA_CENTRAL[0]!
  // Only refused events and drafts count as waiting on the user. With 2 refused, 1 draft and 3
  // still to generate, the 'acao' tab shows 6, and a single refusal is enough to turn the tone to
  // 'ruim'.
  const parados = abertos.filter(({ situacao }) => situacao === 'rejeitado' || situacao === 'rascunho')
  const tom = parados.some(({ situacao }) => situacao === 'rejeitado') ? 'ruim' : 'atencao'
  const ligar = (
    <Botao variante="escritorio" onClick={() => abrirAba('ambiente')}>
      Escolher o ambiente
    </Botao>
  )
  // The Suspense key joins company and tab, so changing either mounts the content afresh: no state
  // passes from one company to another, and the skeleton can show while the new tab loads.
  return (
    <>
      {ambiente === 'desligado' && atual !== 'ambiente' && (
        <Aviso gravidade="info" acoes={ligar}>
          O eSocial de {empresa.nome} está desligado: nada é gerado nem enviado.
        </Aviso>
      )}
      <div role="tablist" tabIndex={-1} aria-label="Partes da Central" className={FILA_DE_ABAS}>
        {ABAS_DA_CENTRAL.map(({ chave, rotulo }) => (
          <AbaComContagem
            key={chave}
            ativa={chave === atual}
            onClick={() => abrirAba(chave)}
            contagem={chave === 'acao' ? parados.length + porGerar.length : 0}
            tom={tom}
          >
            {rotulo}
          </AbaComContagem>
        ))}
      </div>
      <div role="tabpanel" aria-label={rotulo} className="flex flex-col gap-4">
        <Suspense key={`${empresa.id} ${atual}`} fallback={<Esqueleto linhas={6} altura="h-10" />}>
          <Conteudo central={central} />
        </Suspense>
      </div>
    </>
  )
}

export function EsocialPage() {
  const { central, carregando, erro, aba, janela, eventoId, fecharEvento } = useCentral()
  // The empty message waits for loading to end without error, so that a slow or failed read is not
  // taken for having no company. An error also hides `central`, even if there is one. The company
  // selector appears only when there is more than one to choose from.
  return (
    <Pagina>
      <TituloDaPagina
        titulo="Central do eSocial"
        subtitulo="O que espera você, o que foi ao governo e o que ele respondeu."
        acoes={central && central.empresas.length > 1 && <EscolhaDaEmpresa central={central} />}
      />
      {erro && <ErroComTentar mensagem="Não foi possível ler o eSocial agora." />}
      {carregando && <Esqueleto linhas={8} altura="h-10" />}
      {!carregando && !erro && !central && (
        <Vazio titulo="Nenhuma empresa cadastrada" dica="O eSocial começa pelo empregador: cadastre-o em Empresas." />
      )}
      {central && !erro && (
        <>
          <Cartoes central={central} />
          <FaixaDosMeses central={central} />
          {central.ambiente !== 'desligado' && <AvisoDoEmpregador central={central} />}
          <Abas central={central} pedida={aba} />
          {eventoId && <JanelaDoEvento central={central} eventoId={eventoId} aoFechar={fecharEvento} />}
        </>
      )}
      {janela}
    </Pagina>
  )
}
