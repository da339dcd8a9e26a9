/*
 * Measures how the cost of checking a batch grows with the number of people in it. The fichas and
 * the builder of recipients are made once, outside the timed function; what runs again is the
 * check and then the search for those who already received the document.
 */
import { comparar, type Medir } from '@ferramentas/medidas/medida'
import type { Funcionario } from '@/cadastro/tipos'
import { configParaEnvio } from '../ajustes/config'
import { rascunhoNovo } from '../enviar/rascunho'
import { valoresDaPessoa } from '../modelos/camposDaFicha'
import { conferirDestinatarios } from './conferirDestinatarios'
import { destinatariosDoLote, fichasPorCpf } from './destinatarios'
import { separarQuemJaRecebeu } from './jaReceberam'

const config = configParaEnvio()
const AGORA = '2026-12-31T12:00:00.000Z'

function lote(pessoas: number) {
  const fichas = Array.from(
    { length: pessoas },
    (_, n) => ({ id: `pessoa-${n}`, nome: `Pessoa ${n}`, email: `pessoa${n}@exemplo.com.br` }) as Funcionario,
  )
  const valoresDe = ({ nome }: { nome: string }) => valoresDaPessoa({ nome }, '2026-12-31')
  const { daFicha } = destinatariosDoLote({ config, capacidades: null, valoresDe }, fichasPorCpf(fichas))
  const { arquivos: _, pessoas: __, campos: ___, ...base } = { ...rascunhoNovo(config), titulo: 'Termo — {{nome}}' }
  return () => {
    const conferidos = conferirDestinatarios({
      destinatarios: fichas.map(daFicha),
      livres: {},
      textos: [base.titulo],
      base,
      fixos: [],
      canaisDisponiveis: null,
    })
    // An error here stops a run that refuses people from passing as a fast one.
    if (!separarQuemJaRecebeu(conferidos, base.titulo, [], AGORA).every(({ ok }) => ok))
      throw new Error('Alguém do lote ficou de fora.')
  }
}

/**
 * Ten times the people: work that grows in step with the batch gives about 10, under the limit of
 * 12; comparing everybody with everybody would tend to 100.
 */
export const medir: Medir = async () => ({
  nome: 'conferir um lote de 5.000 pessoas ÷ de 500',
  valor: await comparar(15, lote(5_000), lote(500)),
  limite: 12,
})
