/*
 * Shows an empty state instead of a portal screen, worded for the Cliente role or for everyone
 * else.
 */
import { Vazio } from '@/data/ui/pagina/Vazio'
import { useAuth } from '@/sessao/contexto'

export const EscolhaOCliente = () =>
  useAuth().role === 'Cliente' ? (
    <Vazio titulo="O seu acesso ainda não está ligado a um cliente" dica="Fale com quem o criou." />
  ) : (
    <Vazio titulo="Escolha o cliente" dica="A tela abre como ele a vê, com os postos dele." />
  )
