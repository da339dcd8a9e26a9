/*
 * Shows one person's letters inside their record and opens the window that issues a new one. The
 * section appears just for a user allowed to issue letters and a record that has guardada. Letters
 * come from a query by funcionarioId, are sorted on a copy from the highest number down, and each
 * carries its own AcoesDaCarta. Nothing here adds a newly issued letter by hand: aoFechar only
 * closes the window, and the list depends on what useCollection delivers.
 */
import { onde } from '@nuvem/cliente/banco'
import { Plus } from 'lucide-react'
import { useState } from 'react'
import type { PropsDaAba } from '@/cadastro/ficha/tipos'
import { diaBr } from '@/data/calendario/textos'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { Botao } from '@/data/ui/pagina/Botao'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { AcoesDaCarta } from './AcoesDaCarta'
import { podeEmitirCartas } from './direitos'
import { JanelaNovaCarta } from './JanelaNovaCarta'
import { numeroDaCarta, textoDoMotivo } from './motivosDaCarta'
import { SeloDaCarta } from './SeloDaCarta'

/** As cartas de uma pessoa, na ficha dela; é de onde se emite. */
export function CartasDaPessoa({ ficha: { id, guardada, lotacaoGuardada, lotacoes, postos, empresas } }: PropsDaAba) {
  const { ator } = useAuth()
  // JanelaNovaCarta is mounted only while this is true, so each opening gets new component state,
  // including a new chave.
  const [nova, setNova] = useState(false)
  // Needs all three: a known user, the right to issue, and guardada, which the window takes as its
  // funcionario.
  const mostra = !!ator && podeEmitirCartas(ator) && !!guardada
  // The hook runs even when the section is hidden, with semColecao in place of the collection
  // name. The '' covers a record without id, so the filter still gets a string.
  const { data, carregando, erro } = useCollection(
    mostra ? 'cartas_apresentacao' : semColecao,
    onde('funcionarioId', '==', id ?? ''),
  )
  // Must stay below the hooks: moved up, it would change how many of them run when mostra changes,
  // which React does not allow.
  if (!mostra) return null
  return (
    <SecaoDaPagina>
      <SecaoDoFormulario
        id="cartas"
        titulo="Cartas de apresentação"
        descricao="A carta que a pessoa leva ao posto: motivo, período, horário, foto e documentos, com número do livro."
        acoes={
          <Botao variante="escritorio" icone={<Plus aria-hidden size={14} />} onClick={() => setNova(true)}>
            Nova carta
          </Botao>
        }
      >
        {erro ? (
          <ErroComTentar mensagem={mensagemDeErro(erro, 'ler as cartas')} />
        ) : carregando ? (
          <p role="status" className="text-sm text-slate-600">
            Carregando…
          </p>
        ) : data.length ? (
          <ul className="flex flex-col divide-y divide-slate-200">
            {data
              .toSorted((a, b) => b.numero - a.numero)
              .map(carta => (
                <li key={carta.id} className="flex flex-col gap-2 py-3 first:pt-0">
                  <div className="flex flex-wrap items-center gap-2 text-sm">
                    <b className="tabular-nums">Nº {numeroDaCarta(carta.numero)}</b>
                    <SeloDaCarta carta={carta} />
                    <span className="text-slate-600">
                      {[
                        carta.destinatario.posto || carta.destinatario.nome,
                        textoDoMotivo(carta.motivo, carta.motivoOutro),
                        diaBr(carta.inicio) + (carta.fim ? ` a ${diaBr(carta.fim)}` : ''),
                      ].join(' · ')}
                    </span>
                  </div>
                  <AcoesDaCarta carta={carta} empresas={empresas} />
                </li>
              ))}
          </ul>
        ) : (
          <p className="text-sm text-slate-600">Nenhuma carta emitida para esta pessoa.</p>
        )}
      </SecaoDoFormulario>
      {nova && (
        <JanelaNovaCarta
          funcionario={guardada}
          lotacao={lotacaoGuardada}
          lotacoes={lotacoes}
          postos={postos}
          empresas={empresas}
          aoFechar={() => setNova(false)}
        />
      )}
    </SecaoDaPagina>
  )
}
