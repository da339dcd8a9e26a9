/*
 * Shows how much room an organisation's files take, in total and by category. The page takes the
 * organisation from the session, reads its usage through one hook and hands the result to `Uso`,
 * which draws two figures and a bar list. Nothing is written from here. Sizes stay as raw bytes
 * until display, when `tamanhoEmTexto` turns them into text.
 */
import { Files, FolderOpen, HardDrive } from 'lucide-react'
import { tamanhoEmTexto } from '@/data/arquivos/tamanho'
import { useUsoDoEspaco } from '@/data/arquivos/useUsoDoEspaco'
import { type CategoriaEmUso, type UsoDoEspaco, usoPorCategoria } from '@/data/arquivos/usoDoEspaco'
import { paraMs } from '@/data/calendario/fuso'
import { dataHoraBr, quantidadeComNome } from '@/data/calendario/textos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { ListaDeBarras } from '@/data/ui/graficos/barras'
import { CartaoDeNumero } from '@/data/ui/graficos/cartoes'
import { CabecalhoDoCartao, Cartao } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { useAuth } from '@/sessao/contexto'

/**
 * Gives an empty list for a missing or unreadable instant, so the caller can spread two of these
 * and join them: with only one date known, no stray separator is left.
 */
const quando = (rotulo: string, instante: string | null): string[] =>
  paraMs(instante) === null ? [] : [`${rotulo} em ${dataHoraBr(instante)}`]

/**
 * `valor` keeps the number for the bars to measure. An empty module or hint is filtered out before
 * joining, so the separator appears only between texts that exist.
 */
const linhaDaCategoria = ({ nome, modulo, dica, bytes, arquivos }: CategoriaEmUso) => ({
  rotulo: nome,
  valor: bytes,
  apoio: [modulo, quantidadeComNome(arquivos, 'arquivo', 'arquivos'), dica].filter(Boolean).join(' · '),
})

/**
 * An unreadable total hides only the byte figure behind a dash; the file count and the categories
 * are still drawn.
 */
function Uso({ uso }: { uso: UsoDoEspaco }) {
  const categorias = usoPorCategoria(uso.categorias)
  return (
    <>
      <div className="grid grid-cols-2 gap-3 sm:gap-4">
        <CartaoDeNumero
          title="Espaço usado"
          value={uso.ilegivel ? '—' : tamanhoEmTexto(uso.usadoBytes)}
          icon={<HardDrive />}
        />
        <CartaoDeNumero title="Arquivos" value={uso.arquivos.toLocaleString('pt-BR')} icon={<Files />} />
      </div>
      {uso.ilegivel && (
        <Aviso>Não consegui ler o total usado. Ele se acerta sozinho na recontagem da próxima madrugada.</Aviso>
      )}
      <Cartao>
        <CabecalhoDoCartao
          apoio={[...quando('Recontado', uso.recontadoEm), ...quando('Atualizado', uso.atualizadoEm)].join(' · ')}
        >
          O que ocupa espaço
        </CabecalhoDoCartao>
        {categorias.length ? (
          <ListaDeBarras linhas={categorias.map(linhaDaCategoria)} formatar={tamanhoEmTexto} />
        ) : (
          <Vazio
            icone={<FolderOpen />}
            titulo="Nenhum arquivo guardado"
            dica="Anexos, fotos e documentos enviados nas telas do sistema passam a contar aqui."
          />
        )}
      </Cartao>
    </>
  )
}

export function EspacoArquivosPage() {
  const { orgId } = useAuth()
  // The three states are tested separately, not as alternatives, so an error can stand beside
  // usage if the hook returns both.
  const { uso, carregando, erro } = useUsoDoEspaco(orgId)
  return (
    <Pagina>
      <TituloDaPagina titulo="Espaço de arquivos" subtitulo="Quanto os documentos e as fotos da empresa ocupam." />
      {carregando && <Esqueleto linhas={6} altura="h-12" />}
      {erro && <ErroComTentar mensagem={erro} />}
      {uso && <Uso uso={uso} />}
    </Pagina>
  )
}
