/*
 * Shows which collections and screens account for the most reads across all clients, followed by
 * fixed advice on lowering them. The usage of each client is merged into one aggregate, the
 * largest entries are taken from it, and each collection is matched by name with the source files
 * that subscribe to it without a filter. With no reads counted, only the advice appears.
 */
import { tamanhoEmTexto } from '@/data/arquivos/tamanho'
import { somaDe } from '@/data/empresa/somaDe'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { type AgregadoDeUso, juntarAgregados } from './agregado'
import { colecoesInteiras } from './colecoesInteiras'
import { osMaiores } from './usoDoMes'

const MAIORES = 6
const ARQUIVOS_A_VISTA = 4

/**
 * The page numbers these under a heading that promises order of effect, so their position here
 * matters. The titles also serve as React keys and must stay distinct.
 */
const DICAS = [
  [
    'Filtrar na origem.',
    'A lista que acompanha uma coleção inteira paga por todos os documentos quando abre, e por cada mudança enquanto está aberta. Com um filtro e um limite, paga só pelo que mostra.',
  ],
  [
    'Relatório não precisa ser ao vivo.',
    'Telas de consulta leem uma vez e oferecem recarregar. Ao vivo é para quem tem de ver a mudança na hora, como os tablets e o painel da noite.',
  ],
  [
    'Coleção que muda muito + muitas telas abertas = leitura multiplicada.',
    'Cada mudança vai a cada aba aberta. As telas esquecidas abertas o dia todo e os tablets de 24 horas vêm primeiro.',
  ],
  [
    'Não guardar lista grande num documento só que muda sempre.',
    'Quem o acompanha recebe o documento inteiro a cada mudança.',
  ],
  [
    'Fotos no tamanho da tela.',
    'O que se baixa paga-se por byte: miniaturas nas listas, e o arquivo inteiro só quando se abre.',
  ],
] as const

/**
 * A collection absent from colecoesInteiras arrives as undefined and becomes an empty list, which
 * selects the sentence about filtered queries. The full path stays in the title attribute, while
 * the text shows what follows the last slash: 'src/x/A.tsx' reads 'A.tsx'.
 */
export function DeOndeVem({ arquivos = [] }: { arquivos?: readonly string[] }) {
  if (!arquivos.length) return 'nenhuma tela assina esta coleção inteira — as leituras vêm de consultas com filtro.'
  // Six files leave 2 to be counted; with four or fewer this is zero or negative and the ending is
  // omitted.
  const outros = arquivos.length - ARQUIVOS_A_VISTA
  return (
    <>
      assinada <b className="font-semibold">inteira</b> (sem filtro) em {arquivos.length} arquivo(s):{' '}
      {arquivos.slice(0, ARQUIVOS_A_VISTA).map((caminho, i) => (
        <span key={caminho} title={caminho}>
          {i > 0 && ', '}
          {caminho.slice(caminho.lastIndexOf('/') + 1)}
        </span>
      ))}
      {outros > 0 && ` e mais ${outros}`}
    </>
  )
}

/** O que mais pesa em todos os clientes, e o que costuma resolver. */
export function ComoReduzir({ porOrg }: { porOrg: Readonly<Record<string, AgregadoDeUso>> }) {
  const { colecoes, telas } = juntarAgregados(...Object.values(porOrg))
  // Covers every collection, not only those listed, so the percentages shown can add up to less
  // than 100: 300 reads out of 1200 show as 25%. The check for more than zero below also keeps the
  // division from having a zero divisor.
  const todas = somaDe(Object.values(colecoes), ({ leituras }) => leituras)
  return (
    <Cartao>
      <CartaoTitulo>Como reduzir</CartaoTitulo>
      <div className="flex flex-col gap-4 text-sm text-slate-700">
        {todas > 0 && (
          <div>
            <h4 className="font-medium text-slate-900">As coleções que mais pesam (todos os clientes) e de onde vêm</h4>
            <ul className="mt-1 flex flex-col gap-1">
              {osMaiores(colecoes, 'leituras', MAIORES).map(({ nome, leituras, bytes }) => (
                <li key={nome} className="break-words">
                  <b className="font-semibold">{nome}</b> — {leituras.toLocaleString('pt-BR')} leituras (
                  {Math.round((leituras / todas) * 100)}%), ~{tamanhoEmTexto(bytes)};{' '}
                  <DeOndeVem arquivos={colecoesInteiras[nome]} />
                </li>
              ))}
            </ul>
            <p className="mt-2">
              As telas que mais leem:{' '}
              {osMaiores(telas, 'leituras', MAIORES)
                .map(({ nome, leituras }) => `${nome} (${leituras.toLocaleString('pt-BR')})`)
                .join(' · ')}
            </p>
          </div>
        )}
        <div>
          <h4 className="font-medium text-slate-900">O que costuma resolver (em ordem de efeito)</h4>
          <ol className="mt-1 flex list-decimal flex-col gap-1 pl-5">
            {DICAS.map(([titulo, explicacao]) => (
              <li key={titulo}>
                <b className="font-semibold">{titulo}</b> {explicacao}
              </li>
            ))}
          </ol>
        </div>
      </div>
    </Cartao>
  )
}
