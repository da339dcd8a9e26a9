/*
 * Finds providers that seem to have been registered more than once and offers to merge each group.
 * Grouping is a pure function over the list; the component draws one notice per group and opens
 * the merge window for the chosen one.
 */
import { useMemo, useState } from 'react'
import type { Prestador } from '@/cadastro/prestador'
import { documentosRepetidos } from '@/data/chaves/repetidos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { normalizarTexto, soDigitos } from '@/data/texto/basico'
import { cpfValido } from '@/data/texto/documento'
import { Aviso, ListaDeAvisos } from '@/data/ui/avisos/Aviso'
import { Botao } from '@/data/ui/pagina/Botao'
import { JanelaDeJuntar } from './JanelaDeJuntar'

/** Pelo CPF e, em quem não o tem ou o digitou errado, pelo nome completo: dois CPFs que valem são dois homônimos. */
export function gruposRepetidos(prestadores: readonly Prestador[]): { motivo: string; fichas: Prestador[] }[] {
  const peloCpf = documentosRepetidos('prestadores', prestadores).map(({ registros }) => ({
    motivo: 'Mesmo CPF',
    fichas: registros,
  }))
  // Whoever is already in a CPF group is left out of the name search, so the same record does not
  // return under a second reason.
  const jaVistos = new Set(peloCpf.flatMap(({ fichas }) => fichas.map(({ id }) => id)))
  // A name without a space is skipped: "Ana" alone is too weak a sign of the same person.
  const completos = prestadores.filter(p => !jaVistos.has(p.id) && p.nome.trim().includes(' '))
  // Two "Ana Lima" with valid CPFs stay apart; if one of them has no CPF, or an invalid one, they
  // form a group.
  const peloNome = [...agruparPor(completos, p => normalizarTexto(p.nome)).values()]
    .filter(fichas => fichas.length > 1 && fichas.some(p => !cpfValido(soDigitos(p.cpf))))
    .map(fichas => ({ motivo: 'Mesmo nome', fichas: [...fichas] }))
  return [...peloCpf, ...peloNome]
}

export function FichasRepetidas({ prestadores }: { prestadores: readonly Prestador[] }) {
  // Grouping goes through the whole list, so opening or closing the window does not repeat it.
  const grupos = useMemo(() => gruposRepetidos(prestadores), [prestadores])
  // Holds the group as it was when the button was pressed; a later change to the list does not
  // alter it.
  const [aberto, setAberto] = useState<readonly Prestador[] | null>(null)
  return (
    <>
      <ListaDeAvisos aVista={2}>
        {grupos.map(({ motivo, fichas }) => (
          <Aviso
            key={fichas[0]!.id}
            acoes={
              <Botao variante="escritorio" onClick={() => setAberto(fichas)}>
                Juntar as fichas
              </Botao>
            }
          >
            {motivo} em {fichas.length} fichas: {fichas.map(({ nome }) => nome).join(', ')}.
          </Aviso>
        ))}
      </ListaDeAvisos>
      {aberto && <JanelaDeJuntar grupo={aberto} aoFechar={() => setAberto(null)} />}
    </>
  )
}
