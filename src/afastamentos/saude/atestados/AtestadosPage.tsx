/*
 * Shows the certificates screen, with one tab for the list and the INSS leaves and another for the
 * reports. The people are read once here and passed down, so both tabs and the registration window
 * share a single reading. The tabs and the register button wait for that reading to end without
 * error. The button also depends on the actor's permission to insert.
 */
import { Plus } from 'lucide-react'
import { useMemo, useState } from 'react'
import { AfastamentosPeloInss } from '@/afastamentos/inss/AfastamentosPeloInss'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useCollection } from '@/data/leituras/ganchos'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useVistaDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import { useEmpresa } from '@/sessao/empresa'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { atorPode } from '@/sessao/permissoes/ator'
import { AbaDeRelatorios } from '../absenteismo/AbaDeRelatorios'
import { JanelaRegistrarAtestado } from './JanelaRegistrarAtestado'
import { ListaDeAtestados } from './ListaDeAtestados'

/**
 * The keys are the tab values compared in the render below, so renaming one here means changing it
 * there too.
 */
const ABAS = { atestados: 'Atestados', relatorios: 'Relatórios' }

export function AtestadosPage() {
  const { pertenceEmpresa } = useEmpresa()
  const { data, carregando, erro } = useCollection('funcionarios')
  // Everyone, whatever their company: the list and the reports decide by the company of the month,
  // which may differ from the current one in the record.
  const todas = useMemo(() => mapaPorId(data), [data])
  // Only those whose current company passes the filter, because a new certificate is registered
  // for someone who is there now.
  const pessoas = useMemo(
    () => mapaPorId(data.filter(({ empresaId }) => pertenceEmpresa(empresaId))),
    [data, pertenceEmpresa],
  )
  const [aba, setAba] = useVistaDaTela('aba', ABAS)
  const [registrando, setRegistrando] = useState(false)
  const { ator } = useAuth()
  const lido = !carregando && !erro

  return (
    <Pagina>
      <TituloDaPagina
        titulo="Atestados"
        subtitulo="O que foi entregue, o que falta conferir e quanto a saúde tira da escala."
        acoes={
          ator &&
          atorPode(ator, 'inserir') && (
            <Botao disabled={!lido} icone={<Plus aria-hidden size={16} />} onClick={() => setRegistrando(true)}>
              Registrar atestado
            </Botao>
          )
        }
      />
      <Segmentos rotulo="Seções dos atestados" valor={aba} opcoes={ABAS} aoMudar={setAba} />
      {erro && <ErroComTentar mensagem={mensagemDeErro(erro, 'ler as pessoas')} />}
      {carregando && <Esqueleto linhas={8} altura="h-10" />}
      {lido && aba === 'atestados' && (
        <>
          <AfastamentosPeloInss fichas={data} />
          <ListaDeAtestados pessoas={todas} />
        </>
      )}
      {lido && aba === 'relatorios' && <AbaDeRelatorios pessoas={todas} />}
      {registrando && <JanelaRegistrarAtestado pessoas={pessoas} aoFechar={() => setRegistrando(false)} />}
    </Pagina>
  )
}
