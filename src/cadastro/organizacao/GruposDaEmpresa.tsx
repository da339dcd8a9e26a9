/*
 * Reads the company's users and hands those who are people to the permission groups panel, which
 * shows only when the read ended without error or refusal.
 */
import { useMemo } from 'react'
import { useCollection } from '@/data/leituras/ganchos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CabecalhoDoCartao } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { GruposTab } from '@/usuarios/grupos/GruposTab'
import type { Membro } from '@/usuarios/grupos/membros'

export function GruposDaEmpresa() {
  // When access is refused, the text in semAcesso is shown itself; other errors get the generic
  // message.
  const { data, carregando, erro, semAcesso } = useCollection<Membro>('usuarios')
  // Device accounts are left out. The memo keeps the same array between renders until data
  // changes.
  const pessoas = useMemo(() => data.filter(({ role }) => role !== 'Dispositivo'), [data])
  return (
    <SecaoDaPagina>
      <CabecalhoDoCartao apoio="Crie o grupo Supervisores (nível Operacional + módulos de campo), aponte cada supervisor para ele e pronto: mudou o grupo, mudou para todos.">
        Grupos de permissões
      </CabecalhoDoCartao>
      {(erro || semAcesso) && (
        <Aviso gravidade="impede">{semAcesso ?? 'Não consegui ler as pessoas com acesso.'}</Aviso>
      )}
      {carregando ? <Esqueleto linhas={4} altura="h-16" /> : !erro && !semAcesso && <GruposTab usuarios={pessoas} />}
    </SecaoDaPagina>
  )
}
